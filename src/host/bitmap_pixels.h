// The pixels of Android bitmaps, reached through the system library "libjnigraphics.so", which is
// loaded when the first bitmap comes.
//
// Java keeps the address of locked pixels in an int and puts it into a field where the engine finds
// it again. Where addresses are longer, the int is a number that stands for the address.

#pragma once

#include <jni.h>

#include <cstdint>

// The address of the bitmap's pixels for Java, 0 when they cannot be locked.
int32_t lock_bitmap(JNIEnv* java, jobject bitmap);
// What the library answers; 0 when it was never loaded.
int32_t unlock_bitmap(JNIEnv* java, jobject bitmap);

// The first byte of the pixels, with its sign; 0 when they cannot be locked.
int32_t first_byte_of_bitmap(JNIEnv* java, jobject bitmap);

// The pixels behind an address that Java has kept; null for 0 and for what was never handed out.
uint32_t* pixels_at(int32_t address);

void unload_bitmap_library();
