/*
 * Builds the tags that export and import characters by name, and the one that holds a sprite's
 * first script. Each function collects a body in a ByteWriter and hands it to the movie's tag,
 * which adds the header.
 */
#include "authoring/writers/movies/asset_writer.h"

#include "authoring/compiler/script_compiler.h"
#include "authoring/writers/movies/byte_writer.h"

namespace {

enum Tag { kExportAssets = 56, kImportAssets = 57, kDoInitAction = 59, kImportAssets2 = 71 };

void write_assets(ByteWriter& out, const std::vector<NamedCharacter>& assets)
{
    // The count and each character number take two bytes, so neither may exceed 65535.
    out.word(int(assets.size()));
    for (const auto& [character, name] : assets) {
        out.word(character);
        out.text(name);
    }
}

}  // namespace

void export_assets(MovieWriter& movie, const std::vector<NamedCharacter>& assets)
{
    ByteWriter out;
    write_assets(out, assets);
    movie.tag(kExportAssets, out.bytes);
}

void import_assets(MovieWriter& movie, std::string_view url,
                   const std::vector<NamedCharacter>& assets, int form)
{
    ByteWriter out;
    out.text(url);
    if (form == 2) out.append({1, 0});  // reserved
    write_assets(out, assets);
    movie.tag(form == 2 ? kImportAssets2 : kImportAssets, out.bytes);
}

void init_actions(MovieWriter& movie, int sprite, std::string_view script)
{
    ByteWriter out;
    out.word(sprite);
    out.append(compile_script(script, movie.swf_version()));
    movie.tag(kDoInitAction, out.bytes);
}
