#include "display/tree/clip_content.h"

#include <charconv>

#include "content/library/resource_cache.h"
#include "display/render/scene_clips.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"
#include "display/tree/player_settings.h"

namespace {

constexpr int32_t kDepthOfLevels = 0x100000;

bool is_level_number(int32_t level) { return level >= 0 && level <= INT32_MAX - kDepthOfLevels; }

String name_of_level(int32_t level)
{
    char digits[12];
    return String("_level").append(digits, std::to_chars(digits, std::end(digits), level).ptr);
}

Shared<StageMovie> new_movie(ActorPool& pool, Actor& root, uint8_t pool_index)
{
    const ResourceIndexPool& content = *pool.cache.pools[pool_index];
    return make_shared_value<StageMovie>(&root, pool_index, content.swf_version, content.serial);
}

}  // namespace

void empty_clip(ActorPool& pool, Actor& clip)
{
    q5_actorPoolRemoveMovieClipActor(pool, clip);
    q5_cacheSetActorResourceMark(pool.cache, clip, false);
    if (is_movie_root(clip)) {
        end_movie(pool, *clip.movie);
        clip.movie = &clip == pool.level0 ? new_movie(pool, clip, 0) : clip.parent->movie;
    }
    clip.flags &= ~ActorFlag::unload_told;
    clip.character_id = 0;
    clip.pool_index = clip.movie->pool_index;
    mark_changed(clip, ActorFlag::matrix_changed | ActorFlag::child_changed);
}

void end_movie(ActorPool& pool, StageMovie& movie)
{
    movie.is_over = true;
    pool.is_need_search_due = true;
    end_scenes_of(pool, movie);
    if (movie.pool_index != 0) {
        q5_cacheSetDestroyExternalResIdxTable(pool.cache, movie.pool_index);
    }
}

void show_loaded_movie(ActorPool& pool, Actor& clip, uint8_t pool_index)
{
    ResourceIndexPool& movie = *q5_cacheGetResourceIndexPool(pool.cache, pool_index);
    if (movie.swf_version == 0) movie.swf_version = clip.movie->swf_version;
    if (movie.kind == ContentType::movie) {
        take_movie_pace(pool, movie.frame_rate, uint16_t(movie.main_timeline->frame_count));
    }

    const bool replaces_main_movie = &clip == pool.level0 && clip.pool_index == 0;
    if (replaces_main_movie) q5_cacheSetDestroyExternalResIdxTable(pool.cache, 0);
    empty_clip(pool, clip);
    clip.movie = new_movie(pool, clip, pool_index);
    clip.character_id = kMainTimeline;
    clip.pool_index = pool_index;
    clip.invisible = clip.stopped = false;
    clip.frame = 0;
    clip.stream_position = 0;
}

void share_loaded_movie(ActorPool& pool, Actor& clip)
{
    ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(pool.cache, clip.pool_index);
    if (!movie || movie->reference_count == 0) return;
    ++movie->reference_count;
    clip.movie = new_movie(pool, clip, clip.pool_index);
}

int64_t content_size(ActorPool& pool, const Actor& clip)
{
    const auto timeline =
        q5_cacheGetResource<SpritePayload>(pool.cache, clip.character_id, clip.pool_index);
    return timeline && timeline->stream ? q5a_cisGetEnd(*timeline->stream) : -1;
}

Actor* find_level_clip(ActorPool& pool, int32_t level)
{
    if (!is_level_number(level)) return nullptr;
    return level == 0 ? pool.level0 : find_child_at(*pool.level0, kDepthOfLevels + level);
}

Actor* make_level_clip(ActorPool& pool, int32_t level)
{
    Actor* clip = find_level_clip(pool, level);
    if (clip || !is_level_number(level)) return clip;

    PlacementRecord record;
    record.type = ActorTypeCode::sprite;
    record.pool_index = pool.level0->pool_index;
    record.name = name_of_level(level);
    record.depth = kDepthOfLevels + level;
    record.script_made = ActorOrigin::level;
    const CurrentParentScope into_main_movie(pool, pool.level0);
    q5_actorPoolSet(pool, std::move(record), PlacementMode::script, clip);
    if (clip) clip->level = uint32_t(level);
    return clip;
}
