/*
 * Turns a content stream into a stopped player. The first letter of the file header chooses the
 * path: C has its body inflated into memory that the player owns and gets a new stream over it, F
 * and K are used as they are, and other letters give no player. The stream then belongs to the
 * cache, from which the size readers borrow it.
 */
#include "player/movie_file.h"

#include "base/results.h"
#include "content/inflate/zlib_stream.h"
#include "content/library/movie_body.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "kernel/network/urls.h"
#include "kernel/player_handle.h"
#include "player/player_operations.h"

namespace {

constexpr std::string_view kDefaultTemporaryFolder = "swf_temp/";

// The body, as far as it can be inflated. The rest is zero, which ends the movie there.
Vector<uint8_t> swf_decompressSWC(ContentInputStream& stream, uint32_t declared_length)
{
    // The caller has made sure that the content is at least kFileHeaderSize long. A negative
    // difference would turn into a huge size here.
    Vector<uint8_t> compressed(size_t(q5a_cisGetEnd(stream) - kFileHeaderSize));
    q5a_cisRead(stream, compressed.data(), compressed.size());

    Vector<uint8_t> body(credible_length(declared_length, compressed.size()));
    // An empty body is the sign of failure that swf_createPlayer tests for.
    if (inflate_whole(compressed, body).result == ZlibResult::malformed) return {};
    return body;
}

}  // namespace

Owned<SwfPlayer> swf_createPlayer(PlayerHandle& handle, Owned<ContentInputStream> content)
{
    if (!content || q5a_cisGetEnd(*content) < kFileHeaderSize) return nullptr;
    const FileHeader header = read_file_header(*content);
    // Taken before the content is replaced or moved into the cache. Content from memory has no
    // path: it is called ROOT, and the player's location stays empty.
    const String path = content->path.empty() ? String("ROOT") : content->path;
    auto player = make_owned<SwfPlayer>(handle);
    if (!content->path.empty())
        player->location = q5wa_fileAbsolutePath(q5_vgFileUrl2FilePath(path));

    if (header.first_letter == 'C') {
        player->inflated_content = swf_decompressSWC(*content, header.length);
        if (player->inflated_content.empty()) return nullptr;
        content = q5a_cisCreateFromMemory(player->inflated_content, 0);
    } else if (header.first_letter != 'F' && header.first_letter != 'K') {
        return nullptr;
    }
    // True from version 6 on. It is set only now because a compressed movie has just received a
    // new stream.
    content->has_utf8 = header.swf_version > 5;
    player->temporary_folder = q5wa_getTemporaryPath();
    if (player->temporary_folder.empty()) player->temporary_folder = kDefaultTemporaryFolder;
    player->cache = q5_cacheCreate(std::move(content), path, ContentType::movie, header.swf_version,
                                   header.length);
    // The table is filled last, so a failed creation leaves the handle's table as it was.
    handle.functions = player_operations();
    return player;
}

void swf_destroyPlayer(SwfPlayer& player) { player.cache = nullptr; }

int32_t swf_getPreferredSize(SwfPlayer& player, vrect& size)
{
    size = {};
    ContentInputStream* const stream = q5_cacheGetCis(*player.cache, 0);
    if (!stream) return 0;
    const PositionScope position(*stream);
    q5a_cisSeek(*stream, movie_header_position(player) - stream->base);
    q5_parserReadRect(*stream, size);
    return kSuccess;
}

int64_t movie_header_position(const SwfPlayer& player)
{
    // An inflated body lacks the file header, so its movie header is at 0; otherwise it follows
    // the file header.
    return player.inflated_content.empty() ? kFileHeaderSize : 0;
}

int32_t vis_getPreferredSize(SwfPlayer& player, vrect& size)
{
    constexpr int64_t size_position = 23;
    size = {};
    ContentInputStream* const stream = q5_cacheGetCis(*player.cache, 0);
    if (!stream) return 0;
    const PositionScope position(*stream);
    q5a_cisSeek(*stream, size_position);
    // Only the far corner is read. The casts keep the sign: 0xFFFF becomes -1.
    size.x2 = int16_t(q5a_cisReadWord(*stream));
    size.y2 = int16_t(q5a_cisReadWord(*stream));
    return kSuccess;
}
