// The class BitmapData: a picture that scripts paint, read and show.
//
// An object has no bitmap when its constructor was refused, or once it is disposed of. Its methods
// then do nothing, and it is no bitmap as an argument either.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "script/class_table.h"

struct BitmapDataRecord;

inline constexpr int32_t kLongestBitmapSide = 2880;

// Both give none when the vector library has no image of that size. The colour is 0xAARRGGBB.
Shared<BitmapDataRecord> q5_bitmapDataCreate(ScriptEngine& engine, uint16_t width, uint16_t height,
                                             bool transparent, uint32_t fill_colour);
Shared<BitmapDataRecord> q5_copyBitmapData(const BitmapDataRecord& bitmap);

extern const ClassRow bitmap_data_row;
extern const ClassRow bitmap_data_class_row;
