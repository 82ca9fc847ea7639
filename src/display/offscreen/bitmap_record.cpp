#include "display/offscreen/bitmap_record.h"

#include <algorithm>

#include "display/script_ops/drawing_layers.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "kernel/log.h"

namespace {

void forget_those_gone(BitmapDataRecord& bitmap)
{
    std::erase_if(bitmap.shown_by, [](const ActorRef& actor) { return !actor.get(); });
}

bool take_gpu_memory(BitmapDataRecord& bitmap)
{
    try {
        bitmap.memory = VMemoryShare(bitmap.pool.cache, bitmap.width, bitmap.height, 4);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

void request_upload(BitmapDataRecord& bitmap)
{
    if (bitmap.needs_upload) return;
    bitmap.pool.changed_bitmaps.push_back(&bitmap);
    bitmap.needs_upload = true;
}

void cancel_upload(BitmapDataRecord& bitmap)
{
    if (std::exchange(bitmap.needs_upload, false)) std::erase(bitmap.pool.changed_bitmaps, &bitmap);
}

}  // namespace

BitmapDataRecord::BitmapDataRecord(ActorPool& pool, uint16_t width, uint16_t height,
                                   bool transparent)
    : pool(pool), width(width), height(height), transparent(transparent)
{
}

BitmapDataRecord::~BitmapDataRecord() { cancel_upload(*this); }

Shared<BitmapDataRecord> q5_createBitmapData(ActorPool& pool, uint16_t width, uint16_t height,
                                             bool transparent)
{
    auto bitmap = make_shared_value<BitmapDataRecord>(pool, width, height, transparent);
    ovgGetError();  // whoever left one
    bitmap->image = VectorImage(
        ovgCreateImage(VG_sRGBA_8888_PRE, width, height, VG_IMAGE_QUALITY_NONANTIALIASED));
    if (ovgGetError() == VG_OUT_OF_MEMORY_ERROR) throw std::bad_alloc();
    if (!bitmap->image || !take_gpu_memory(*bitmap)) {
        log_line(LogLevel::warning, kLogTag, "A bitmap of %d x %d cannot be made", width, height);
        return nullptr;
    }
    bitmap->pixels.resize(size_t(bitmap->stride()) * height);
    request_upload(*bitmap);
    return bitmap;
}

void add_showing_actor(BitmapDataRecord& bitmap, Actor& actor)
{
    if (bitmap.shown_by.size() == bitmap.shown_by.capacity()) forget_those_gone(bitmap);
    bitmap.shown_by.push_back(&actor);
}

bool is_shown(const BitmapDataRecord& bitmap)
{
    return std::ranges::any_of(bitmap.shown_by, &ActorRef::get);
}

bool is_shown_by(const BitmapDataRecord& bitmap, const Actor& actor)
{
    return actor.attached_bitmap.get() == &bitmap ||
           (actor.drawing && is_filled_with(*actor.drawing, bitmap));
}

void q5_notifyBitmapDataActorUpdate(BitmapDataRecord& bitmap)
{
    if (bitmap.disposed) return;
    for (const ActorRef& reference : bitmap.shown_by) {
        if (Actor* const actor = reference.get()) mark_changed(*actor, ActorFlag::matrix_changed);
    }
    request_upload(bitmap);
}

void upload_changed_bitmaps(ActorPool& pool)
{
    ovgGetError();  // whoever left one
    std::erase_if(pool.changed_bitmaps, [](BitmapDataRecord* bitmap) {
        ovgImageSubData(bitmap->image.get(), bitmap->pixels.data(), bitmap->stride(), VG_sRGBA_8888,
                        0, 0, bitmap->width, bitmap->height);
        // What GL has no memory for now is tried again with the next draw.
        bitmap->needs_upload = ovgGetError() == VG_OUT_OF_MEMORY_ERROR;
        return !bitmap->needs_upload;
    });
}

void q5_bitmapDataDispose(BitmapDataRecord& bitmap)
{
    const auto kept = Shared<BitmapDataRecord>::of(&bitmap);
    bitmap.disposed = true;
    for (const ActorRef& reference : std::exchange(bitmap.shown_by, {})) {
        Actor* const actor = reference.get();
        if (!actor) continue;
        if (actor->drawing) {
            drop_bitmap_fills(*actor, bitmap);
        } else {
            q5_actorPoolRemoveActorAndLink(bitmap.pool, *actor);
        }
    }
    cancel_upload(bitmap);
    bitmap.pixels = Vector<uint8_t>();
    bitmap.image = {};
    bitmap.memory = {};
}
