#include "host/device.h"

#include <new>

// The block is never destroyed: when the process ends, Java and GL are no longer there to be told.
DeviceInfo& device()
{
    alignas(DeviceInfo) static std::byte block[sizeof(DeviceInfo)];
    static DeviceInfo* const device = new (block) DeviceInfo;
    return *device;
}
