// A picture that scripts own (BitmapData). It is kept twice: as pixels in memory, which all
// operations read and write, and as an image of the vector library, which the stage shows. The
// image is premultiplied: smoothed straight colours would take on that of clear pixels beside them.
//
// Whoever changes the pixels tells so with q5_notifyBitmapDataActorUpdate. The image follows before
// the next draw, once for however many changes. Script objects, actors and drawings share a record;
// it does not outlive its pool.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "content/library/gpu_memory.h"
#include "content/shapes/vector_objects.h"
#include "display/tree/actor_ref.h"

struct ActorPool;

struct BitmapDataRecord {
    BitmapDataRecord(ActorPool& pool, uint16_t width, uint16_t height, bool transparent);
    ~BitmapDataRecord();
    BitmapDataRecord(const BitmapDataRecord&) = delete;
    BitmapDataRecord& operator=(const BitmapDataRecord&) = delete;

    int32_t stride() const { return width * 4; }  // bytes from row to row

    ActorPool& pool;
    const uint16_t width, height;
    const bool transparent;
    bool disposed = false;  // it has neither pixels nor an image any more

    // Red, green, blue and straight alpha, a byte each; the top row first.
    Vector<uint8_t> pixels;

    // Until a bitmap counts as modified, a draw into it starts from the fill colour (0xAARRGGBB)
    // and not from the pixels.
    uint32_t fill_colour = 0;
    bool modified = false;

    VectorImage image;
    VMemoryShare memory;
    bool needs_upload = false;  // it stands in the pool's list of changed bitmaps
    Vector<ActorRef> shown_by;  // oldest first; some may be gone
};

// A bitmap whose pixels are all zeros; the caller may fill them without telling. None, and a line
// in the log, when the vector library has no image of that size, or the player no GPU memory.
Shared<BitmapDataRecord> q5_createBitmapData(ActorPool& pool, uint16_t width, uint16_t height,
                                             bool transparent);

// ---- Who shows it

void add_showing_actor(BitmapDataRecord& bitmap, Actor& actor);
bool is_shown(const BitmapDataRecord& bitmap);
bool is_shown_by(const BitmapDataRecord& bitmap, const Actor& actor);

// ---- Changes

// The pixels have changed: the image is due, and so is all that shows it.
void q5_notifyBitmapDataActorUpdate(BitmapDataRecord& bitmap);

// Brings the images of all changed bitmaps up to date. For whoever is about to read one.
void upload_changed_bitmaps(ActorPool& pool);

// Frees pixels and image. Where the bitmap is attached it leaves the stage, and what drawings have
// filled with it is empty.
void q5_bitmapDataDispose(BitmapDataRecord& bitmap);
