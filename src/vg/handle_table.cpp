#include "vg/handle_table.h"

#include <utility>

#include "vg/image/image.h"
#include "vg/paint/paint.h"
#include "vg/path/path.h"

struct HandleTable::Slot {
    HandleObject object;
    VGHandle next_free = 0;
};

HandleTable::HandleTable() = default;
HandleTable::~HandleTable() = default;

VGHandle HandleTable::add(Owned<ZVGPath> path) { return add_object(std::move(path)); }
VGHandle HandleTable::add(Owned<ZVGPaint> paint) { return add_object(std::move(paint)); }
VGHandle HandleTable::add(Owned<ZVGImage> image) { return add_object(std::move(image)); }

VGHandle HandleTable::add_object(HandleObject object)
{
    if (first_free_ == 0) {
        slots_.push_back({.object = std::move(object)});
        return VGHandle(slots_.size());
    }
    const VGHandle handle = first_free_;
    Slot& slot = slots_[handle - 1];
    first_free_ = slot.next_free;
    slot.object = std::move(object);
    return handle;
}

void HandleTable::remove(VGHandle handle)
{
    Slot& slot = slots_[handle - 1];
    slot.object = std::monostate();
    slot.next_free = std::exchange(first_free_, handle);
}

const HandleObject& HandleTable::find_any(VGHandle handle) const
{
    static constinit const HandleObject nothing;
    return handle - 1 < slots_.size() ? slots_[handle - 1].object : nothing;
}
