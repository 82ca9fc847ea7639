// A PictureStage whose scripts build 3D scenes, with a folder for their files.
//
// Scripts have these helpers. Their scenes are seen straight on, one unit to a pixel, with the
// origin in the middle and y upwards.
//
//     flat_scene(clip, width, height)    with a camera, and nothing else
//     paint(colour)                      a material
//     tile(scene, material, x, y, w, h)  a plane
//     flag_scene(clip, width, height)    red at the top left, green beside it, blue below both
//     clip_at(parent, name, x, y)        an empty clip

#pragma once

#include <string>

#include "authoring/writers/scenes/scene_file_writer.h"
#include "support/players/picture_stage.h"
#include "support/temporary_folder.h"

class SceneStage : public PictureStage {
public:
    // The movie is 100 by 100 pixels, whatever the screen.
    explicit SceneStage(int screen_width = 100, int screen_height = 100, int swf_version = 8);

    // Scripts load it by this name.
    void add_file(const std::string& name, const FileBytes& bytes) const;

    const std::filesystem::path& folder() const { return folder_.path; }

    // red.tga; flag.tga, in the colours of flag_scene; arm.j3m, a model "arm" whose red frame
    // "hand" stands at x = -40; wave.j3a, which moves that by 10 in each of 8 frames; room.j3s,
    // with both and a camera "eye".
    void add_sample_files() const;

    // What the script leaves in r.
    std::string result_of(const std::string& source);

    // Letters as for row(): of the middles of the four quarters of an area, row by row.
    std::string quarters(int x, int y, int width, int height) const;

    // "x, y, width, height" of all that is not white; "nothing" when all is.
    std::string covered_area() const;

private:
    int width_, height_;
    const TemporaryFolder folder_;
};
