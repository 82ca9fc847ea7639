// Setting and reading parameters: of the context, and of paths, paints and images.

#include <array>
#include <type_traits>

#include "vg/context.h"
#include "vg/image/image.h"
#include "vg/parameter_table.h"
#include "vg/path/path.h"

namespace {

// Both ends are allowed. The bounds are template arguments so that each range becomes a plain
// function whose address a constant table row can hold. The test suits only enumerations whose
// values follow each other without gaps.
template <int32_t first, int32_t last>
bool is_between(int32_t value)
{
    return first <= value && value <= last;
}

// The three qualities are single bits, 1, 2 and 4, so a range test would also let through 3, which
// names no quality.
bool is_image_quality(int32_t value)
{
    return value == VG_IMAGE_QUALITY_NONANTIALIASED || value == VG_IMAGE_QUALITY_FASTER ||
           value == VG_IMAGE_QUALITY_BETTER;
}

// ---- Colours

constexpr float ZVGColor::*kChannels[] = {&ZVGColor::red, &ZVGColor::green, &ZVGColor::blue,
                                          &ZVGColor::alpha};

// Takes exactly four numbers, in the order red, green, blue, alpha, and does not clamp them. A
// refusal leaves the colour as it was.
bool set_color(ZVGColor& color, const InputValues& values)
{
    if (values.count() != 4) return false;
    color = {values.number(0), values.number(1), values.number(2), values.number(3)};
    return true;
}

// ---- The context

constexpr float ZVGRect::*kSides[] = {&ZVGRect::x, &ZVGRect::y, &ZVGRect::width, &ZVGRect::height};

// Each rectangle is four numbers: x, y, width, height. Six numbers are refused and the old
// rectangles stay; none at all is accepted and empties the list.
bool set_scissor_rects(VGContext& context, const InputValues& values)
{
    if (values.count() % 4 != 0) return false;
    // They are set for every shape, so the list keeps its room.
    Vector<ZVGRect>& rectangles = context.scissor_rects;
    rectangles.reserve(size_t(values.count()) / 4);
    rectangles.clear();
    for (int32_t i = 0; i < values.count(); i += 4) {
        rectangles.push_back(
            {values.number(i), values.number(i + 1), values.number(i + 2), values.number(i + 3)});
    }
    return true;
}

// An odd count is kept as it is, and none at all leaves an empty pattern.
bool set_dash_pattern(VGContext& context, const InputValues& values)
{
    Vector<float> pattern(size_t(values.count()));
    for (int32_t i = 0; i < values.count(); ++i) pattern[size_t(i)] = values.number(i);
    context.line.dash_pattern.swap(pattern);
    return true;
}

// Each row has the parameter, the test for a new value, and a function that finds the field. A
// null test means that the row sets no range of its own; the miter limit is instead raised to 1 in
// zvgSet. Finding the field by address lets one row serve both setting and reading, whatever the
// field's type.
constexpr ScalarParameter<VGContext> kContextScalars[] = {
    {VG_MATRIX_MODE, is_between<VG_MATRIX_PATH_USER_TO_SURFACE, VG_MATRIX_STROKE_PAINT_TO_USER>,
     [](VGContext& context) -> Field { return &context.matrix_mode; }},
    {VG_FILL_RULE, is_between<VG_EVEN_ODD, VG_NON_ZERO>,
     [](VGContext& context) -> Field { return &context.fill_rule; }},
    {VG_IMAGE_QUALITY, is_image_quality,
     [](VGContext& context) -> Field { return &context.image_quality; }},
    {VG_RENDERING_QUALITY,
     is_between<VG_RENDERING_QUALITY_NONANTIALIASED, VG_RENDERING_QUALITY_BETTER>,
     [](VGContext& context) -> Field { return &context.rendering_quality; }},
    {VG_BLEND_MODE, is_between<VG_BLEND_SRC, VG_BLEND_ADDITIVE>,
     [](VGContext& context) -> Field { return &context.blend_mode; }},
    {VG_IMAGE_MODE, is_between<VG_DRAW_IMAGE_NORMAL, VG_DRAW_IMAGE_STENCIL>,
     [](VGContext& context) -> Field { return &context.image_mode; }},
    {VG_STROKE_LINE_WIDTH, nullptr,
     [](VGContext& context) -> Field { return &context.line.width; }},
    {VG_STROKE_CAP_STYLE, is_between<VG_CAP_BUTT, VG_CAP_SQUARE>,
     [](VGContext& context) -> Field { return &context.line.cap; }},
    {VG_STROKE_JOIN_STYLE, is_between<VG_JOIN_MITER, VG_JOIN_BEVEL>,
     [](VGContext& context) -> Field { return &context.line.join; }},
    {VG_STROKE_MITER_LIMIT, nullptr,
     [](VGContext& context) -> Field { return &context.line.miter_limit; }},
    {VG_STROKE_DASH_PHASE, nullptr,
     [](VGContext& context) -> Field { return &context.line.dash_phase; }},
    {VG_STROKE_DASH_PHASE_RESET, nullptr,
     [](VGContext& context) -> Field { return &context.line.dash_phase_reset; }},
    {VG_MASKING, nullptr, [](VGContext& context) -> Field { return &context.masking; }},
    {VG_SCISSORING, nullptr, [](VGContext& context) -> Field { return &context.scissoring; }},
    {VG_PIXEL_LAYOUT, is_between<VG_PIXEL_LAYOUT_UNKNOWN, VG_PIXEL_LAYOUT_BGR_HORIZONTAL>,
     [](VGContext& context) -> Field { return &context.pixel_layout; }},
    {VG_FILTER_FORMAT_LINEAR, nullptr,
     [](VGContext& context) -> Field { return &context.filter_format_linear; }},
    {VG_FILTER_FORMAT_PREMULTIPLIED, nullptr,
     [](VGContext& context) -> Field { return &context.filter_format_premultiplied; }},
    {VG_FILTER_CHANNEL_MASK, nullptr,
     [](VGContext& context) -> Field { return &context.filter_channel_mask; }},
};

// Each row has the parameter, its setter, its size and a reader for one number. Size and index
// count single numbers, not rectangles or colours, so two scissor rectangles have size 8.
constexpr ListParameter<VGContext> kContextLists[] = {
    {VG_SCISSOR_RECTS, set_scissor_rects,
     [](const VGContext& context) { return int32_t(context.scissor_rects.size() * 4); },
     [](const VGContext& context, int32_t index) {
         // Index 6 is in rectangle 6 / 4 = 1, and 6 % 4 = 2 picks its width.
         const ZVGRect& rectangle = context.scissor_rects[size_t(index) / 4];
         // Scissor rectangles are read back as whole numbers, cut towards zero: 2.7 gives 2 and
         // -2.7 gives -2. What is stored keeps its fraction.
         return double(std::trunc(rectangle.*kSides[index % 4]));
     }},
    {VG_STROKE_DASH_PATTERN, set_dash_pattern,
     [](const VGContext& context) { return int32_t(context.line.dash_pattern.size()); },
     [](const VGContext& context, int32_t index) {
         return double(context.line.dash_pattern[size_t(index)]);
     }},
    {VG_TILE_FILL_COLOR,
     [](VGContext& context, const InputValues& values) {
         return set_color(context.tile_fill_color, values);
     },
     [](const VGContext&) { return 4; },
     [](const VGContext& context, int32_t index) {
         return double(context.tile_fill_color.*kChannels[index]);
     }},
    {VG_CLEAR_COLOR,
     [](VGContext& context, const InputValues& values) {
         return set_color(context.clear_color, values);
     },
     [](const VGContext&) { return 4; },
     [](const VGContext& context, int32_t index) {
         return double(context.clear_color.*kChannels[index]);
     }},
};

// Turns a constant into a function of the form a fixed row needs. A limit that does not fit
// int32_t fails to compile.
template <int32_t limit>
double limit_of(const VGContext&)
{
    return limit;
}

// These come from constants, with no field behind them. VG_MAX_FLOAT has its own function because
// it is far above what limit_of can take.
constexpr FixedParameter<VGContext> kContextLimits[] = {
    {VG_MAX_SCISSOR_RECTS, limit_of<32>},
    {VG_MAX_DASH_COUNT, limit_of<16>},
    {VG_MAX_KERNEL_SIZE, limit_of<0>},
    {VG_MAX_SEPARABLE_KERNEL_SIZE, limit_of<0>},
    {VG_MAX_COLOR_RAMP_STOPS, limit_of<kMaxRampStops>},
    {VG_MAX_IMAGE_WIDTH, limit_of<kMaxImageSide>},
    {VG_MAX_IMAGE_HEIGHT, limit_of<kMaxImageSide>},
    {VG_MAX_IMAGE_PIXELS, limit_of<kMaxImageSide * kMaxImageSide>},
    {VG_MAX_IMAGE_BYTES, limit_of<kMaxImageSide * kMaxImageSide * 4>},
    {VG_MAX_FLOAT, [](const VGContext&) { return double(std::numeric_limits<float>::max()); }},
    {VG_MAX_GAUSSIAN_STD_DEVIATION, limit_of<0>},
};

constexpr ParameterTable<VGContext> kContextParameters = {kContextScalars, kContextLists,
                                                          kContextLimits};

// ---- Paints

uint8_t byte_of(float channel) { return to_integer<uint8_t>(channel * 255.0f); }

// Each stop is five numbers: offset, red, green, blue and alpha. Twelve numbers are refused
// without touching the paint; ten make two stops.
bool set_ramp_stops(ZVGPaint& paint, const InputValues& values)
{
    if (values.count() % 5 != 0) return false;
    // Stops beyond kMaxRampStops are dropped without an error.
    const int32_t count = std::min(values.count() / 5, kMaxRampStops);
    Vector<ZVGByteStop> stops;
    stops.reserve(size_t(count));
    for (int32_t i = 0; i < count * 5; i += 5) {
        // The offset is passed on as it is, but each channel is reduced to a byte, so a read gives
        // multiples of 1/255 and not always the number that was set.
        stops.push_back({values.number(i), byte_of(values.number(i + 1)),
                         byte_of(values.number(i + 2)), byte_of(values.number(i + 3)),
                         byte_of(values.number(i + 4))});
    }
    paint.input_stops.swap(stops);
    // Whatever was made from the old stops no longer fits the new ones; without this, the ramp
    // would go on passing for up to date.
    paint.is_ramp_current = false;
    return true;
}

// Index 7 is in stop 7 / 5 = 1, and 7 % 5 = 2 is its green. This reads stops_in_use, a separate
// list from the input_stops that set_ramp_stops fills.
double ramp_stop_value(const ZVGPaint& paint, int32_t index)
{
    const ZVGByteStop& stop = paint.stops_in_use[size_t(index) / 5];
    const uint8_t channels[] = {stop.red, stop.green, stop.blue, stop.alpha};
    // Place 0 is the offset, so the channels sit one place lower in their array. The factor is
    // 1/255, which turns byte 51 back into 0.2.
    return index % 5 == 0 ? stop.offset : channels[index % 5 - 1] * 0.003921569f;
}

// The array's own length decides how many numbers are needed. The sizes given in kPaintLists, 4
// for linear and 5 for radial gradients, have to agree with it.
template <size_t count>
bool set_numbers(std::array<float, count>& numbers, const InputValues& values)
{
    if (values.count() != int32_t(count)) return false;
    for (size_t i = 0; i < count; ++i) numbers[i] = values.number(int32_t(i));
    return true;
}

constexpr ScalarParameter<ZVGPaint> kPaintScalars[] = {
    {VG_PAINT_TYPE, is_between<VG_PAINT_TYPE_COLOR, VG_PAINT_TYPE_PATTERN>,
     [](ZVGPaint& paint) -> Field { return &paint.type; }},
    {VG_PAINT_COLOR_RAMP_SPREAD_MODE,
     is_between<VG_COLOR_RAMP_SPREAD_PAD, VG_COLOR_RAMP_SPREAD_REFLECT>,
     [](ZVGPaint& paint) -> Field { return &paint.spread_mode; }},
    {VG_PAINT_PATTERN_TILING_MODE, is_between<VG_TILE_FILL, VG_TILE_REFLECT>,
     [](ZVGPaint& paint) -> Field { return &paint.tiling_mode; }},
};

constexpr ListParameter<ZVGPaint> kPaintLists[] = {
    {VG_PAINT_COLOR,
     [](ZVGPaint& paint, const InputValues& values) { return set_color(paint.color, values); },
     [](const ZVGPaint&) { return 4; },
     [](const ZVGPaint& paint, int32_t index) { return double(paint.color.*kChannels[index]); }},
    {VG_PAINT_COLOR_RAMP_STOPS, set_ramp_stops,
     [](const ZVGPaint& paint) { return int32_t(paint.stops_in_use.size() * 5); }, ramp_stop_value},
    {VG_PAINT_LINEAR_GRADIENT,
     [](ZVGPaint& paint, const InputValues& values) {
         return set_numbers(paint.linear_gradient, values);
     },
     [](const ZVGPaint&) { return 4; },
     [](const ZVGPaint& paint, int32_t index) {
         return double(paint.linear_gradient[size_t(index)]);
     }},
    {VG_PAINT_RADIAL_GRADIENT,
     [](ZVGPaint& paint, const InputValues& values) {
         return set_numbers(paint.radial_gradient, values);
     },
     [](const ZVGPaint&) { return 5; },
     [](const ZVGPaint& paint, int32_t index) {
         return double(paint.radial_gradient[size_t(index)]);
     }},
};

constexpr FixedParameter<ZVGPaint> kPaintConstants[] = {
    {VG_PAINT_COLOR_RAMP_PREMULTIPLIED, [](const ZVGPaint&) { return 0.0; }},
};

constexpr ParameterTable<ZVGPaint> kPaintParameters = {kPaintScalars, kPaintLists, kPaintConstants};

// ---- Paths and images

constexpr FixedParameter<ZVGPath> kPathConstants[] = {
    {VG_PATH_FORMAT, [](const ZVGPath&) { return double(VG_PATH_FORMAT_STANDARD); }},
    {VG_PATH_DATATYPE, [](const ZVGPath& path) { return double(path.datatype); }},
    {VG_PATH_SCALE, [](const ZVGPath& path) { return double(path.scale); }},
    {VG_PATH_BIAS, [](const ZVGPath& path) { return double(path.bias); }},
    {VG_PATH_NUM_SEGMENTS, [](const ZVGPath& path) { return double(path.segments.size()); }},
    {VG_PATH_NUM_COORDS, [](const ZVGPath& path) { return double(path.coordinates.size()); }},
};
// Scalars and lists are the groups that can be set; with both empty, a path's parameters can only
// be read here. The same holds for images.
constexpr ParameterTable<ZVGPath> kPathParameters = {{}, {}, kPathConstants};

constexpr FixedParameter<ZVGImage> kImageConstants[] = {
    {VG_IMAGE_FORMAT, [](const ZVGImage& image) { return double(image.format); }},
    {VG_IMAGE_WIDTH, [](const ZVGImage& image) { return double(image.width); }},
    {VG_IMAGE_HEIGHT, [](const ZVGImage& image) { return double(image.height); }},
};
constexpr ParameterTable<ZVGImage> kImageParameters = {{}, {}, kImageConstants};

// The overloads pick a table by the type of the object alone, while compiling. access_object is
// compiled for each kind of object a handle can name, so a new kind needs its own overload.
const ParameterTable<ZVGPaint>& parameters_of(const ZVGPaint&) { return kPaintParameters; }
const ParameterTable<ZVGPath>& parameters_of(const ZVGPath&) { return kPathParameters; }
const ParameterTable<ZVGImage>& parameters_of(const ZVGImage&) { return kImageParameters; }

// ---- What the public functions share

// Whether a function takes one value, and so no lists, or as many as it is told.
enum class Form { single, counted };

template <class Table, class Owner, class Values>
void access(VGContext& context, const Table& table, Owner& owner, int32_t parameter,
            const Values& values, Form form)
{
    // A function for one value is refused on a list, even on one that would take a single number,
    // such as the dash pattern. The counted form passes here, and the table decides.
    bool succeeded = form == Form::counted || !table.is_list(parameter);
    if constexpr (std::is_same_v<Values, InputValues>) {
        succeeded = succeeded && table.set(owner, parameter, values);
    } else {
        succeeded = succeeded && table.get(owner, parameter, values);
    }
    if (!succeeded) zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
}

void zvgSet(int32_t parameter, const InputValues& values, Form form)
{
    in_context([&](VGContext& context) {
        // The context is passed twice: first as the place for an error, then as the owner of the
        // parameter.
        access(context, kContextParameters, context, parameter, values, form);
        // Runs after each set, whichever parameter it was. A miter limit of 0.5 becomes 1, and
        // other sets change nothing here because the limit was already at least 1.
        context.line.miter_limit = std::max(context.line.miter_limit, 1.0f);
    });
}

void zvgGet(int32_t parameter, const OutputValues& values, Form form)
{
    in_context([&](VGContext& context) {
        access(context, kContextParameters, context, parameter, values, form);
    });
}

// Calls `use` with the object behind a handle.
template <class Use>
void with_object(VGContext& context, VGHandle handle, Use use)
{
    std::visit(
        [&](const auto& object) {
            // `object` is a const reference, so the type to compare with is one too; a bare
            // std::monostate would never match.
            if constexpr (std::is_same_v<decltype(object), const std::monostate&>) {
                // The handle names nothing, so `use` is not called and whatever it would have
                // written stays as it was.
                zvgSetError(context, VG_BAD_HANDLE_ERROR);
            } else {
                use(*object);
            }
        },
        context.handles.find_any(handle));
}

// Sets or reads, as the values are input or output.
template <class Values>
void access_object(VGHandle handle, int32_t parameter, const Values& values, Form form)
{
    in_context([&](VGContext& context) {
        with_object(context, handle, [&](auto& object) {
            access(context, parameters_of(object), object, parameter, values, form);
        });
    });
}

}  // namespace

void ovgSeti(int32_t parameter, int32_t value) { zvgSet(parameter, {1, &value}, Form::single); }

void ovgSetf(int32_t parameter, float value) { zvgSet(parameter, {1, &value}, Form::single); }

void ovgSetiv(int32_t parameter, int32_t count, const int32_t* values)
{
    zvgSet(parameter, {count, values}, Form::counted);
}

void ovgSetfv(int32_t parameter, int32_t count, const float* values)
{
    zvgSet(parameter, {count, values}, Form::counted);
}

int32_t ovgGeti(int32_t parameter)
{
    // Stays 0 when the call is refused for its form, as with VG_CLEAR_COLOR, so 0 alone does not
    // tell a failure from a true zero.
    int32_t value = 0;
    zvgGet(parameter, {1, &value}, Form::single);
    return value;
}

float ovgGetf(int32_t parameter)
{
    float value = 0;
    zvgGet(parameter, {1, &value}, Form::single);
    return value;
}

void ovgSetParameteri(VGHandle object, int32_t parameter, int32_t value)
{
    // The values are named by type here, because access_object deduces from them whether to set or
    // to read, which bare braces would not allow.
    access_object(object, parameter, InputValues(1, &value), Form::single);
}

void ovgSetParameterfv(VGHandle object, int32_t parameter, int32_t count, const float* values)
{
    access_object(object, parameter, InputValues(count, values), Form::counted);
}

// ---- The player calls none of this

namespace {

// Takes a negative size as the sign of a failure. Size 0 is valid, as for an empty dash pattern,
// and sets no error, so the two zeros differ only in the error.
int32_t size_or_error(VGContext& context, int32_t size)
{
    if (size >= 0) return size;
    zvgSetError(context, VG_ILLEGAL_ARGUMENT_ERROR);
    return 0;
}

}  // namespace

void ovgGetiv(int32_t parameter, int32_t count, int32_t* values)
{
    zvgGet(parameter, {count, values}, Form::counted);
}

void ovgGetfv(int32_t parameter, int32_t count, float* values)
{
    zvgGet(parameter, {count, values}, Form::counted);
}

int32_t ovgGetVectorSize(int32_t parameter)
{
    return in_context([&](VGContext& context) {
        return size_or_error(context, kContextParameters.size(context, parameter));
    });
}

void ovgSetParameterf(VGHandle object, int32_t parameter, float value)
{
    access_object(object, parameter, InputValues(1, &value), Form::single);
}

void ovgSetParameteriv(VGHandle object, int32_t parameter, int32_t count, const int32_t* values)
{
    access_object(object, parameter, InputValues(count, values), Form::counted);
}

int32_t ovgGetParameteri(VGHandle object, int32_t parameter)
{
    int32_t value = 0;
    access_object(object, parameter, OutputValues(1, &value), Form::single);
    return value;
}

float ovgGetParameterf(VGHandle object, int32_t parameter)
{
    float value = 0;
    access_object(object, parameter, OutputValues(1, &value), Form::single);
    return value;
}

void ovgGetParameteriv(VGHandle object, int32_t parameter, int32_t count, int32_t* values)
{
    access_object(object, parameter, OutputValues(count, values), Form::counted);
}

void ovgGetParameterfv(VGHandle object, int32_t parameter, int32_t count, float* values)
{
    access_object(object, parameter, OutputValues(count, values), Form::counted);
}

int32_t ovgGetParameterVectorSize(VGHandle handle, int32_t parameter)
{
    return in_context([&](VGContext& context) {
        // Declared outside because with_object returns nothing: the inner function hands the size
        // out through it, and a bad handle leaves it 0.
        int32_t size = 0;
        with_object(context, handle, [&](const auto& object) {
            size = size_or_error(context, parameters_of(object).size(object, parameter));
        });
        return size;
    });
}
