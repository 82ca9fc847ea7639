/*
 * Turns the colour stops of a gradient into a small texture and binds it. The stops that were set
 * are first brought into a list that runs from 0 to 1, then spread over the texels and uploaded; a
 * flag in the paint skips both steps while the stops stay the same. A separate function lists the
 * stops over a longer stretch, repeated, mirrored or padded, and relies on that list having been
 * made.
 */
#include "vg/paint/color_ramp.h"

#include <GLES2/gl2.h>

#include <cmath>
#include <utility>

#include "base/numbers.h"
#include "vg/gl/draw_state.h"

namespace {

RampTexel texel_of(const ZVGByteStop& stop)
{
    return {stop.red, stop.green, stop.blue, stop.alpha};
}

ZVGByteStop moved_to(ZVGByteStop stop, float offset)
{
    stop.offset = offset;
    return stop;
}

Vector<ZVGByteStop> default_stops()
{
    return {{.offset = 0, .red = 0, .green = 0, .blue = 0, .alpha = 255},
            {.offset = 1, .red = 255, .green = 255, .blue = 255, .alpha = 255}};
}

// `step` of `span` steps from one channel to another, rounded down.
uint8_t channel_between(uint8_t from, uint8_t to, int32_t step, int32_t span)
{
    // The fraction has 16 bits after the point and so has the difference, so the product has 32.
    // The shift rounds towards lower values: step 1 of 63 gives 4 from 0 to 255, but 250 from 255
    // to 0. The last step gives exactly `to`.
    const int64_t fraction = ((int64_t{step} << 16) + span / 2) / span;
    const int64_t difference = (int64_t{to} - from) * 0x10000;
    return uint8_t(from + ((fraction * difference + 0x8000) >> 32));
}

// Writes to the texture that is bound, so the caller binds the paint's own first.
void zvgUpdateColorRampTexture(ZVGPaint& paint)
{
    const ColorRamp ramp = make_color_ramp(paint.stops_in_use);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, kRampTexels, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 ramp.data());
}

GLint wrap_mode(int32_t spread_mode)
{
    switch (spread_mode) {
        case VG_COLOR_RAMP_SPREAD_REPEAT:
            return GL_REPEAT;
        case VG_COLOR_RAMP_SPREAD_REFLECT:
            return GL_MIRRORED_REPEAT;
        default:
            return GL_CLAMP_TO_EDGE;
    }
}

}  // namespace

void zvgValidateInputStops(ZVGPaint& paint)
{
    Vector<ZVGByteStop> stops;
    stops.reserve(paint.input_stops.size() + 2);
    for (const ZVGByteStop& stop : paint.input_stops) {
        if (stop.offset < 0 || stop.offset > 1) continue;
        // A first stop after 0 is repeated at 0: stops at 0.25 and 0.75 become 0, 0.25, 0.75 and
        // 1.
        if (stops.empty() && stop.offset > 0) stops.push_back(moved_to(stop, 0));
        // One step backwards discards the whole list; equal offsets may stay and make a hard edge.
        if (!stops.empty() && stop.offset < stops.back().offset) {
            stops.clear();
            break;
        }
        stops.push_back(stop);
    }
    if (stops.empty()) stops = default_stops();
    if (stops.back().offset < 1) stops.push_back(moved_to(stops.back(), 1));
    paint.stops_in_use = std::move(stops);
}

ColorRamp make_color_ramp(std::span<const ZVGByteStop> stops)
{
    ColorRamp ramp;
    // Needs at least one stop, and a last one at 1, whose index 63 fills the ramp to its end.
    RampTexel color = texel_of(stops[0]);
    ramp[0] = color;
    int32_t index = 0;
    for (const ZVGByteStop& stop : stops.subspan(1)) {
        const RampTexel next_color = texel_of(stop);
        // Rounded down: 0.5 gives texel 31. Two stops on one texel leave it the earlier colour,
        // and the next stretch starts from the later.
        const int32_t next_index = int32_t(stop.offset * (kRampTexels - 1));
        const int32_t span = next_index - index;
        for (int32_t step = 1; step <= span; ++step) {
            RampTexel& texel = ramp[size_t(index + step)];
            for (size_t channel = 0; channel < texel.size(); ++channel) {
                texel[channel] = channel_between(color[channel], next_color[channel], step, span);
            }
        }
        color = next_color;
        index = next_index;
    }
    return ramp;
}

void zvgSetGradientTexGLState(ZVGPaint& paint)
{
    if (!paint.is_ramp_current) zvgValidateInputStops(paint);
    if (paint.ramp_texture == 0) glGenTextures(1, &paint.ramp_texture);
    bind_texture(0, paint.ramp_texture);
    if (!paint.is_ramp_current) zvgUpdateColorRampTexture(paint);
    // Set only after the upload, so an exception on the way leaves the ramp to be made again.
    paint.is_ramp_current = true;

    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // Set at each call, as the spread mode is not part of the ramp.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap_mode(paint.spread_mode));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap_mode(paint.spread_mode));
}

void zvgGenerateStops(const ZVGPaint& paint, float from, float to, Vector<ZVGByteStop>& output)
{
    const Vector<ZVGByteStop>& stops = paint.stops_in_use;
    // Without a finite stretch the loop below might not reach `to`.
    if (stops.empty() || !std::isfinite(to - from)) return;
    const bool pads = paint.spread_mode == VG_COLOR_RAMP_SPREAD_PAD;
    if (pads && from < 0) output.push_back(moved_to(stops.front(), from));

    for (int64_t round = pads ? 0 : to_integer<int32_t>(std::floor(from));; ++round) {
        // Odd rounds run backwards, negative ones too: in round 1 a stop at 0.25 lands at 1.75.
        const bool is_mirrored =
            paint.spread_mode == VG_COLOR_RAMP_SPREAD_REFLECT && round % 2 != 0;
        for (size_t i = 0; i < stops.size(); ++i) {
            const ZVGByteStop& stop = stops[is_mirrored ? stops.size() - 1 - i : i];
            const float offset = float(round) + (is_mirrored ? 1 - stop.offset : stop.offset);
            output.push_back(moved_to(stop, offset));
            if (offset >= to) return;
        }
        if (pads) break;
    }
    // Only padding gets here, when `to` lies beyond the last stop.
    output.push_back(moved_to(stops.back(), to));
}
