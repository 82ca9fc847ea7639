// The methods of clips that draw, mask and show bitmaps. With unfit arguments, or on a clip that is
// gone, they do nothing. All give undefined.

#pragma once

#include <span>

#include "script/calls/method_handler.h"

struct Actor;
struct BitmapDataRecord;

// The bitmap of a BitmapData object; null for any other value, and for a bitmap that was disposed
// of.
BitmapDataRecord* bitmap_of(const ScriptValue& value);

using ClipArguments = std::span<const ScriptValue>;

void begin_fill(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void begin_gradient_fill(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void begin_bitmap_fill(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void line_style(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void line_gradient_style(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void end_fill(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void move_to(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void line_to(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void curve_to(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void clear_drawing(ScriptEngine& engine, Actor& clip, ClipArguments arguments);

void set_mask(ScriptEngine& engine, Actor& clip, ClipArguments arguments);
void attach_bitmap(ScriptEngine& engine, Actor& clip, ClipArguments arguments);

// fscommand2("gles_getscreen", bitmap, rectangle, point, true), of which all but the bitmap may be
// left out. False without a bitmap.
bool capture_screen(ScriptEngine& engine, std::span<const ScriptValue> arguments);
