// Gives a fuzzer something to begin with: write_seeds ENTRY FOLDER.

#include <cstdio>
#include <map>

#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/scenes/scene_file_sample.h"
#include "support/hostile/hostile_movie.h"

namespace {

using Files = std::vector<std::vector<uint8_t>>;

// Copies just the bytes of each text: no terminating zero gets into the seed file.
void add_texts(Files& files, std::initializer_list<std::string_view> texts)
{
    for (const std::string_view text : texts) files.emplace_back(text.begin(), text.end());
}

Files movies()
{
    Files files;
    for (uint32_t seed = 1; seed <= 300; ++seed) {
        // Each movie has dice of its own, so what it holds depends on its seed number and not on
        // the movies made before it.
        Dice dice(seed);
        files.push_back(hostile_movie(dice, "none.swf"));
    }
    return files;
}

Files loaded_files()
{
    // Keeps the first 40 of the 300 movies and adds a picture, a list of variables and an XML
    // text, 43 files in all: one kind for each way in which the file is loaded.
    Files files = movies();
    files.resize(40);
    files.push_back(raw_picture_file(plain_picture(3, 2, 0x80402010)));
    add_texts(files, {"a=1&b=%EA%B0%80+x&c.d=2",
                      "<?xml version='1.0'?><!DOCTYPE a><a xmlns:n='u' n:b='&amp;&#65;'>"
                      "text<![CDATA[<>]]><!-- no --><n:c/></a>"});
    return files;
}

Files html_texts()
{
    Files files;
    // The second text ends with the same Korean syllable twice, as the three bytes of UTF-8 and as
    // the two bytes of the Korean code page, because fields of both kinds of movie read it.
    add_texts(files, {"<p align='center'>AB <b>BA</b><br/><i>A</i> <u>B &lt;&#65;&nbsp;</u></p>",
                      "<font face='Blocks' size='9' color='#FF0000'>AAA BBB AAA<sbr/>"
                      "<a href='x' target='y'>B</a></font>\r\n\t\xEA\xB0\x80 \xB0\xA1"});
    return files;
}

// Gives the whole scene first, then each of its models and each of its animations as a file of its
// own, so that every branch of the scene reader has a seed to start from.
Files scene_files()
{
    const SceneFileWriter writer = {};
    const auto scene = sample_scene();
    Files files = {writer.scene_file(scene)};
    for (const FileModel& model : scene.models) files.push_back(writer.model_file(model));
    for (const FileChannel& channel : scene.channels)
        files.push_back(writer.animation_file(channel));
    return files;
}

}  // namespace

int main(int count, char** arguments)
{
    // The keys are the ENTRY names of the command line. A new entry belongs here and in the usage
    // text below.
    const std::map<std::string_view, Files (*)()> makers = {{"movie", movies},
                                                            {"loaded_file", loaded_files},
                                                            {"html_text", html_texts},
                                                            {"scene_file", scene_files}};
    // The count includes the program's name. It is tested first, since arguments[1] may be read
    // only when it is there.
    if (count != 3 || !makers.contains(arguments[1])) {
        std::fputs("write_seeds movie|loaded_file|html_text|scene_file FOLDER\n", stderr);
        return 2;
    }
    // Raised before use, so the files are named from seed-1 on.
    int number = 0;
    for (const auto& file : makers.at(arguments[1])()) {
        write_file(std::string(arguments[2]) + "/seed-" + std::to_string(++number), file);
    }
}
