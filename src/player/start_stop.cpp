#include "content/library/movie_body.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_parser.h"
#include "display/input/clip_events.h"
#include "display/input/event_queue.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/timeline/timeline.h"
#include "display/tree/actor_pool.h"
#include "display/tree/player_settings.h"
#include "display/tree/stage.h"
#include "kernel/player_handle.h"
#include "player/movie_file.h"
#include "player/player_operations.h"
#include "player/stages.h"
#include "script/run/scheduler.h"
#include "script/script_engine.h"

namespace {

void read_movie_header(SwfPlayer& player, ContentInputStream& stream)
{
    ActorPool& pool = *player.actor_pool;
    q5_parserReadVsRect(stream, pool.frame_rect);
    const uint16_t frame_rate = q5a_cisReadWord(stream);
    take_movie_pace(pool, frame_rate, read_frame_count(stream));
    pool.swf_version = q5_cacheGetSWFVersion(*player.cache, 0);

    player.handle.started = true;
    player.handle.frame_interval = player.frame_interval;
    player.handle.frame_count = pool.frame_count;
    player.handle.swf_version = pool.swf_version;
}

int32_t make_display_list(SwfPlayer& player)
{
    player.actor_pool = q5_actorPoolCreate(player.handle, *player.cache);
    read_movie_header(player, *q5_cacheGetCis(*player.cache, 0));
    player.update_mode = UpdateMode::full;
    player.support_3d_view = false;
    player.eye_angle = 1;
    return kSuccess;
}

// Brings up the renderer as well, which may choose another update mode for the surface.
int32_t make_tag_reader(SwfPlayer& player)
{
    player.parser = q5_parserCreate(*player.cache, *player.actor_pool);
    return q5_actorPoolSetParser(*player.actor_pool, *player.parser) < 0 ? kFailure : kSuccess;
}

int32_t join_parts(SwfPlayer& player)
{
    player.vgi = make_owned<VgI>();
    q5_vgInitialize(player.handle, *player.vgi, *player.cache, *player.actor_pool, *player.parser);
    return kSuccess;
}

int32_t make_scripts(SwfPlayer& player)
{
    ResourceIndexPool& movie = *player.cache->pools.front();
    movie.file_attributes = read_file_attributes(*movie.main_timeline->stream, movie.swf_version);
    q5_resourcePool_Util_CreateMainResource(*player.cache, player.actor_pool->frame_count);
    q5_eventQueueInitialize(*player.event_queue);
    return q5_scriptEngineCreate(*player.vgi) ? kSuccess : kFailure;
}

// Places what the first frame holds.
int32_t swf_initailizePlayer(SwfPlayer& player)
{
    ActorPool& pool = *player.actor_pool;
    if (q5_scriptProcess(*player.script_engine) < 0) return kFailure;
    if (q5_actorPoolUpdateForMovieClip(pool, *pool.root) < 0) return kFailure;
    return kSuccess;
}

int32_t show_first_frame(SwfPlayer& player)
{
    ActorPool& pool = *player.actor_pool;
    if (q5_scriptProcess(*player.script_engine) < 0) return kFailure;
    if (q5_actorPoolMakeAllRenderingObject(pool, *pool.root) < 0) return kFailure;
    if (q5_actorPoolDraw(pool, true) < 0) return kFailure;
    pool.dirty.full_redraw = false;
    swf_flushLCD(player);
    return kSuccess;
}

constexpr char kFirstFrameFailure[] = "ScriptEngine Initialize Fail. Stop Player!";

constexpr Stage kStart[] = {
    {make_display_list, ErrorCode::out_of_memory,
     "cache가 부족합니다(swf_StartPlayer-pActorPool). Play를 중지합니다."},
    {make_tag_reader, ErrorCode::out_of_memory,
     "cache가 부족합니다(swf_StartPlayer-pParser). Play를 중지합니다."},
    {join_parts, ErrorCode::out_of_memory,
     "cache가 부족합니다(swf_StartPlayer-pVgI). Play를 중지합니다."},
    {make_scripts, ErrorCode::out_of_memory, kFirstFrameFailure},
    {swf_initailizePlayer, ErrorCode::out_of_memory, kFirstFrameFailure},
    {show_first_frame, ErrorCode::out_of_memory, kFirstFrameFailure},
};

}  // namespace

int32_t swf_StartPlayer(SwfPlayer& player)
{
    if (!q5_cacheGetCis(*player.cache, 0)) return 0;  // a load has replaced the main movie
    player.state = PlayerState::playing;
    if (run_stages(player, kStart)) return kSuccess;
    swf_StopPlayer(player);
    return 0;
}

void swf_StopPlayer(SwfPlayer& player)
{
    if (player.state == PlayerState::stopped) return;
    player.state = PlayerState::stopped;

    if (player.script_engine) {
        q5_scriptEnginePreDestroy(*player.script_engine);
        q5_scriptEngineDestroy(*player.vgi);
    }
    if (player.actor_pool) stop_sounds(*player.actor_pool);
    q5wa_knlCancelTimer();
    player.actor_pool = nullptr;
    player.parser = nullptr;
    player.vgi = nullptr;
    release_loaded_movies(*player.cache);

    if (ContentInputStream* const stream = q5_cacheGetCis(*player.cache, 0)) {
        q5a_cisChangeInitPos(*stream, 0);
        q5a_cisSeek(*stream, movie_header_position(player));
    }
}
