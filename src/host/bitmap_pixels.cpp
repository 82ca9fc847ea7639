#include "host/bitmap_pixels.h"

#include <dlfcn.h>

#include <algorithm>
#include <vector>

namespace {

struct BitmapLibrary {
    void* handle = nullptr;
    int (*lock)(JNIEnv*, jobject, void** pixels) = nullptr;
    int (*unlock)(JNIEnv*, jobject) = nullptr;
};

BitmapLibrary library;

template <class Function>
void find(Function*& function, const char* name)
{
    function = reinterpret_cast<Function*>(dlsym(library.handle, name));
}

bool load_bitmap_library()
{
    if (library.handle) return true;
    library.handle = dlopen("libjnigraphics.so", RTLD_LAZY);
    if (!library.handle) return false;
    find(library.lock, "AndroidBitmap_lockPixels");
    find(library.unlock, "AndroidBitmap_unlockPixels");
    if (!library.lock) unload_bitmap_library();
    return library.handle != nullptr;
}

void* locked_pixels(JNIEnv* java, jobject bitmap)
{
    void* pixels = nullptr;
    if (!bitmap || !load_bitmap_library()) return nullptr;
    return library.lock(java, bitmap, &pixels) == 0 ? pixels : nullptr;
}

constexpr bool kAddressesFitInt = sizeof(void*) <= sizeof(int32_t);

// Where they don't: the addresses that were handed out. A number is a place in here plus one. A
// host draws into the same few bitmaps again and again, and each address is kept once. The table
// outlives every player, so its memory is not a player's.
std::vector<void*> known_addresses;

int32_t address_for_java(void* pixels)
{
    if (!pixels) return 0;
    if constexpr (kAddressesFitInt) return int32_t(reinterpret_cast<intptr_t>(pixels));

    const auto place = std::ranges::find(known_addresses, pixels);
    const auto number = int32_t(place - known_addresses.begin()) + 1;
    if (place == known_addresses.end()) known_addresses.push_back(pixels);
    return number;
}

}  // namespace

int32_t lock_bitmap(JNIEnv* java, jobject bitmap)
{
    return address_for_java(locked_pixels(java, bitmap));
}

int32_t unlock_bitmap(JNIEnv* java, jobject bitmap)
{
    return bitmap && library.unlock ? library.unlock(java, bitmap) : 0;
}

int32_t first_byte_of_bitmap(JNIEnv* java, jobject bitmap)
{
    if (!load_bitmap_library() || !library.unlock) return 0;
    const void* const pixels = locked_pixels(java, bitmap);
    if (!pixels) return 0;
    const int32_t first_byte = *static_cast<const int8_t*>(pixels);
    unlock_bitmap(java, bitmap);
    return first_byte;
}

uint32_t* pixels_at(int32_t address)
{
    if constexpr (kAddressesFitInt) return reinterpret_cast<uint32_t*>(intptr_t(address));
    if (address < 1 || size_t(address) > known_addresses.size()) return nullptr;
    return static_cast<uint32_t*>(known_addresses[size_t(address) - 1]);
}

void unload_bitmap_library()
{
    if (library.handle) dlclose(library.handle);
    library = {};
}
