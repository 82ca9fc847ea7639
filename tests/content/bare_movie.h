// The library and the stage of a movie, without a player and scripts.

#pragma once

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "display/tree/actor_pool.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "support/gl_surface.h"
#include "vg/vector_graphics.h"

// Shapes and pictures become objects of the vector library, which needs a context.
class WithVectorContext : public testing::Test {
protected:
    WithVectorContext() { vgCreateContextZKI(16, 16); }
    ~WithVectorContext() override { vgDestroyContextZKI(); }

private:
    GLSurface surface_{16, 16};
};

struct BareMovie {
    // The tags must outlive it.
    explicit BareMovie(std::span<const uint8_t> tags, uint8_t swf_version = 8)
        : cache(q5_cacheCreate(q5a_cisCreateFromMemory(tags, 0), "", ContentType::movie,
                               swf_version, int64_t(tags.size()))),
          pool(handle, *cache),
          parser(*cache, pool)
    {
        q5_resourcePool_Util_CreateMainResource(*cache, 1);
        handle.kernel.device = &device();
        pool.parser = cache->parser = &parser;
        pool.root = &q5_actorPool_Util_CreateActor(pool, ActorTypeCode::sprite);
        pool.root->character_id = kMainTimeline;
        pool.root->movie = make_shared_value<StageMovie>(pool.root, uint8_t(0), swf_version);
        pool.current_parent = pool.root;
    }
    explicit BareMovie(const MovieWriter& writer)
        : BareMovie(writer.bytes(), uint8_t(writer.swf_version()))
    {
    }

    // Reads tags up to the end of a frame, and returns the last result.
    int32_t read_frame()
    {
        uint16_t code = 0;
        int32_t result = 1;
        do {
            result = q5_parserGetTagNoPayload(parser, stream(), code);
        } while (result == 1 && code > 1);
        return result;
    }
    ContentInputStream& stream() { return *q5_cacheGetCis(*cache, 0); }

    template <class Record>
    Shared<Record> get(int id, int pool_index = 0)
    {
        return q5_cacheGetResource<Record>(*cache, uint16_t(id), uint8_t(pool_index));
    }

    PlayerHandle handle;
    Owned<ResourceCache> cache;
    ActorPool pool;
    TagParser parser;
};
