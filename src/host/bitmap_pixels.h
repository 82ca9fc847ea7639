// The pixels of Android bitmaps, reached through the system library "libjnigraphics.so", which is
// loaded when the first bitmap comes.
//
// Java keeps the address of locked pixels in an int and puts it into a field where the engine finds
// it again. Where addresses are longer, the int is some other number. The engine never follows it:
// it stands for the bitmap, which is locked anew for reading and tells its own size. So the host
// may unlock or drop a bitmap at any time, and no size that it tells leads outside the pixels.

#pragma once

#include <jni.h>

#include <cstdint>
#include <span>

class HostCallback;

// The address of the bitmap's pixels for Java, 0 when they cannot be locked.
int32_t lock_bitmap(JNIEnv* java, jobject bitmap);
// What the library answers; 0 when it was never loaded.
int32_t unlock_bitmap(JNIEnv* java, jobject bitmap);

// The first byte of the pixels, with its sign; 0 when they cannot be locked.
int32_t first_byte_of_bitmap(JNIEnv* java, jobject bitmap);

struct BitmapSize {
    int32_t width = 0, height = 0;
};

// 0 by 0 when the bitmap does not tell, has a side below 1 or above 65535, or 2 GB of pixels.
BitmapSize size_of_bitmap(HostCallback& host, jobject bitmap);

// The pixels behind a number that Java has kept, for as long as this lives. There are none for a
// number that was never handed out, or whose bitmap is gone or has fewer than 32 bits a pixel.
class LockedBitmap {
public:
    LockedBitmap(HostCallback& host, int32_t number);
    ~LockedBitmap();
    LockedBitmap(const LockedBitmap&) = delete;
    LockedBitmap& operator=(const LockedBitmap&) = delete;

    std::span<uint32_t> pixels() const { return pixels_; }

private:
    JNIEnv* java_;
    jobject bitmap_ = nullptr;
    std::span<uint32_t> pixels_;
};

void unload_bitmap_library();
