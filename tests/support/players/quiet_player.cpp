/*
 * Plays a movie from memory so that scripts can be run in it and their variables read back. The
 * constructor links cache, actor pool, parser and script engine by hand, with read_header filling
 * the pool from the start of the movie before the engine is created. Scripts are queued in the
 * engine and then processed, and value and text read what they left on the main movie's script
 * object.
 */
#include "support/players/quiet_player.h"

#include "authoring/compiler/script_compiler.h"
#include "authoring/writers/movies/movie_writer.h"
#include "classes/transfers/lazy_loads.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_parser.h"
#include "display/timeline/timeline.h"
#include "display/tree/actor_pool.h"
#include "host/device.h"
#include "kernel/network/socket_manager.h"
#include "player/movie_file.h"
#include "script/lookup/member_access.h"
#include "script/run/scheduler.h"
#include "script/script_engine.h"
#include "script/values/value_conversion.h"
#include "support/cell_font.h"

namespace {

std::vector<uint8_t> empty_movie(int swf_version)
{
    MovieWriter movie({.swf_version = swf_version});
    movie.show_frame();
    return movie.finish();
}

void read_header(SwfPlayer& player)
{
    ContentInputStream& stream = *q5_cacheGetCis(*player.cache, 0);
    ActorPool& pool = *player.actor_pool;
    q5_parserReadVsRect(stream, pool.frame_rect);
    // Read for its effect on the stream: without it the frame count would be taken from these two
    // bytes.
    q5a_cisReadWord(stream);  // the frame rate
    pool.frame_count = read_frame_count(stream);
    pool.swf_version = q5_cacheGetSWFVersion(*player.cache, 0);
    q5_resourcePool_Util_CreateMainResource(*player.cache, pool.frame_count);
    // Has to follow the last header read, since the position reached by then becomes the new
    // start, just behind the header.
    q5a_cisChangeInitPos(stream, stream.base + q5a_cisGetCurPos(stream));
}

}  // namespace

QuietPlayer::QuietPlayer(int swf_version) : QuietPlayer(empty_movie(swf_version)) {}

// movie_ is declared before handle_, so the bytes outlive the player that reads them.
QuietPlayer::QuietPlayer(std::vector<uint8_t> movie) : movie_(std::move(movie))
{
    handle_.kernel.device = &device();
    use_cell_font(handle_.kernel);
    handle_.player = swf_createPlayer(handle_, q5a_cisCreateFromMemory(movie_, 0));
    SwfPlayer& player = *handle_.player;
    player.actor_pool = q5_actorPoolCreate(handle_, *player.cache);
    player.parser = make_owned<TagParser>(*player.cache, *player.actor_pool);
    // The parser is built with a reference to the pool, so the way back can be set only now.
    player.actor_pool->parser = player.parser.get();
    player.vgi = make_owned<VgI>();
    q5_vgInitialize(handle_, *player.vgi, *player.cache, *player.actor_pool, *player.parser);
    read_header(player);
    q5_scriptEngineCreate(*player.vgi);
}

QuietPlayer::~QuietPlayer()
{
    SwfPlayer& player = *handle_.player;
    q5_scriptEnginePreDestroy(engine());
    q5_scriptEngineDestroy(*player.vgi);
    // The pool holds a plain pointer to the parser, so it goes first.
    player.actor_pool = nullptr;
    player.parser = nullptr;
}

ScriptEngine& QuietPlayer::engine() { return *handle_.player->script_engine; }
Actor& QuietPlayer::main_movie() { return *handle_.player->actor_pool->level0; }

int32_t QuietPlayer::run(std::string_view source)
{
    return run_actions(compile_script(source, handle_.player->actor_pool->swf_version));
}

int32_t QuietPlayer::run_actions(std::span<const uint8_t> actions)
{
    q5_scriptInsertByteCode(engine(), make_code_block(actions, is_utf8(engine())), main_movie(),
                            RunWhen::in_turn);
    return q5_scriptProcess(engine());
}

// A negative result skips the steps that remain, but the clean-up at the end still runs: if the
// first script pass gives -1, no timeline moves and -1 is returned.
int32_t QuietPlayer::tick()
{
    ActorPool& pool = *handle_.player->actor_pool;
    poll_sockets(handle_);
    q5_scriptCheckAndFreeLazyLoadList(engine());
    int32_t result = q5_scriptProcess(engine());
    if (result >= 0) result = q5_actorPoolUpdateForMovieClip(pool, *pool.root);
    // Runs the scripts of the timelines just stepped, which the pass before could not reach.
    if (result >= 0) result = q5_scriptProcess(engine());
    q5_actorPoolRemoveTempActor(pool);
    q5_cacheDestroyExternalResIdxTableList(pool.cache);
    return result;
}

ScriptValue QuietPlayer::value(std::string_view name)
{
    return get_member(*main_movie().script_object, name);
}

std::string QuietPlayer::text(std::string_view name)
{
    return std::string(convert_variable_to_string(engine(), value(name)).view());
}
