// The numbers that callers of the vector graphics library use: errors, parameters and their values.
//
// They convert to int32_t, which is what the functions take, so that a wrong one can be refused.

#pragma once

#include <cstdint>

enum VGErrorCode : int32_t {
    VG_NO_ERROR = 0,
    VG_BAD_HANDLE_ERROR = 0x1000,
    VG_ILLEGAL_ARGUMENT_ERROR = 0x1001,
    VG_OUT_OF_MEMORY_ERROR = 0x1002,
    VG_PATH_CAPABILITY_ERROR = 0x1003,
    VG_UNSUPPORTED_IMAGE_FORMAT_ERROR = 0x1004,
    VG_UNSUPPORTED_PATH_FORMAT_ERROR = 0x1005,
    VG_NO_CONTEXT_ERROR = 0x1007,
};

// Parameters of the context.
enum VGParamType : int32_t {
    VG_MATRIX_MODE = 0x1100,
    VG_FILL_RULE = 0x1101,  // kept, but fills are always even-odd
    VG_IMAGE_QUALITY = 0x1102,
    VG_RENDERING_QUALITY = 0x1103,
    VG_BLEND_MODE = 0x1104,
    VG_IMAGE_MODE = 0x1105,
    VG_SCISSOR_RECTS = 0x1106,  // x, y, width and height of each
    VG_STROKE_LINE_WIDTH = 0x1110,
    VG_STROKE_CAP_STYLE = 0x1111,
    VG_STROKE_JOIN_STYLE = 0x1112,
    VG_STROKE_MITER_LIMIT = 0x1113,
    VG_STROKE_DASH_PATTERN = 0x1114,
    VG_STROKE_DASH_PHASE = 0x1115,
    VG_STROKE_DASH_PHASE_RESET = 0x1116,
    VG_TILE_FILL_COLOR = 0x1120,
    VG_CLEAR_COLOR = 0x1121,  // red, green, blue, alpha
    VG_MASKING = 0x1130,      // kept only; see ovgSetMaskHandleZKI
    VG_SCISSORING = 0x1131,
    VG_PIXEL_LAYOUT = 0x1140,
    VG_FILTER_FORMAT_LINEAR = 0x1150,
    VG_FILTER_FORMAT_PREMULTIPLIED = 0x1151,
    VG_FILTER_CHANNEL_MASK = 0x1152,

    // Limits, which can only be read.
    VG_MAX_SCISSOR_RECTS = 0x1160,
    VG_MAX_DASH_COUNT = 0x1161,
    VG_MAX_KERNEL_SIZE = 0x1162,
    VG_MAX_SEPARABLE_KERNEL_SIZE = 0x1163,
    VG_MAX_COLOR_RAMP_STOPS = 0x1164,
    VG_MAX_IMAGE_WIDTH = 0x1165,
    VG_MAX_IMAGE_HEIGHT = 0x1166,
    VG_MAX_IMAGE_PIXELS = 0x1167,
    VG_MAX_IMAGE_BYTES = 0x1168,
    VG_MAX_FLOAT = 0x1169,
    VG_MAX_GAUSSIAN_STD_DEVIATION = 0x116A,
};

enum VGMatrixMode : int32_t {
    VG_MATRIX_PATH_USER_TO_SURFACE = 0x1400,
    VG_MATRIX_IMAGE_USER_TO_SURFACE = 0x1401,
    VG_MATRIX_FILL_PAINT_TO_USER = 0x1402,
    VG_MATRIX_STROKE_PAINT_TO_USER = 0x1403,
};

enum VGFillRule : int32_t { VG_EVEN_ODD = 0x1900, VG_NON_ZERO = 0x1901 };

enum VGImageQuality : int32_t {
    VG_IMAGE_QUALITY_NONANTIALIASED = 1,
    VG_IMAGE_QUALITY_FASTER = 2,
    VG_IMAGE_QUALITY_BETTER = 4,
};

enum VGRenderingQuality : int32_t {
    VG_RENDERING_QUALITY_NONANTIALIASED = 0x1200,
    VG_RENDERING_QUALITY_FASTER = 0x1201,
    VG_RENDERING_QUALITY_BETTER = 0x1202,
};

enum VGBlendMode : int32_t {
    VG_BLEND_SRC = 0x2000,
    VG_BLEND_SRC_OVER = 0x2001,
    VG_BLEND_DST_OVER = 0x2002,
    VG_BLEND_SRC_IN = 0x2003,
    VG_BLEND_DST_IN = 0x2004,
    VG_BLEND_MULTIPLY = 0x2005,  // this and the next three are drawn as source over
    VG_BLEND_SCREEN = 0x2006,
    VG_BLEND_DARKEN = 0x2007,
    VG_BLEND_LIGHTEN = 0x2008,
    VG_BLEND_ADDITIVE = 0x2009,
};

enum VGImageMode : int32_t {
    VG_DRAW_IMAGE_NORMAL = 0x1F00,
    VG_DRAW_IMAGE_MULTIPLY = 0x1F01,
    VG_DRAW_IMAGE_STENCIL = 0x1F02,
};

enum VGCapStyle : int32_t { VG_CAP_BUTT = 0x1700, VG_CAP_ROUND = 0x1701, VG_CAP_SQUARE = 0x1702 };
enum VGJoinStyle : int32_t {
    VG_JOIN_MITER = 0x1800,
    VG_JOIN_ROUND = 0x1801,
    VG_JOIN_BEVEL = 0x1802
};

enum VGPixelLayout : int32_t {
    VG_PIXEL_LAYOUT_UNKNOWN = 0x1300,
    VG_PIXEL_LAYOUT_RGB_VERTICAL = 0x1301,
    VG_PIXEL_LAYOUT_BGR_VERTICAL = 0x1302,
    VG_PIXEL_LAYOUT_RGB_HORIZONTAL = 0x1303,
    VG_PIXEL_LAYOUT_BGR_HORIZONTAL = 0x1304,
};

enum VGPathParamType : int32_t {
    VG_PATH_FORMAT = 0x1600,
    VG_PATH_DATATYPE = 0x1601,
    VG_PATH_SCALE = 0x1602,
    VG_PATH_BIAS = 0x1603,
    VG_PATH_NUM_SEGMENTS = 0x1604,
    VG_PATH_NUM_COORDS = 0x1605,
};

enum VGPaintParamType : int32_t {
    VG_PAINT_TYPE = 0x1A00,
    VG_PAINT_COLOR = 0x1A01,  // red, green, blue, alpha; not premultiplied
    VG_PAINT_COLOR_RAMP_SPREAD_MODE = 0x1A02,
    VG_PAINT_COLOR_RAMP_STOPS = 0x1A03,  // offset, red, green, blue, alpha of each
    VG_PAINT_LINEAR_GRADIENT = 0x1A04,   // x0, y0, x1, y1
    VG_PAINT_RADIAL_GRADIENT = 0x1A05,   // cx, cy, fx, fy, r
    VG_PAINT_PATTERN_TILING_MODE = 0x1A06,
    VG_PAINT_COLOR_RAMP_PREMULTIPLIED = 0x1A07,
};

enum VGPaintType : int32_t {
    VG_PAINT_TYPE_COLOR = 0x1B00,
    VG_PAINT_TYPE_LINEAR_GRADIENT = 0x1B01,
    VG_PAINT_TYPE_RADIAL_GRADIENT = 0x1B02,
    VG_PAINT_TYPE_PATTERN = 0x1B03,
};

enum VGColorRampSpreadMode : int32_t {
    VG_COLOR_RAMP_SPREAD_PAD = 0x1C00,
    VG_COLOR_RAMP_SPREAD_REPEAT = 0x1C01,
    VG_COLOR_RAMP_SPREAD_REFLECT = 0x1C02,
};

enum VGTilingMode : int32_t {
    VG_TILE_FILL = 0x1D00,  // drawn like VG_TILE_PAD
    VG_TILE_PAD = 0x1D01,
    VG_TILE_REPEAT = 0x1D02,
    VG_TILE_REFLECT = 0x1D03,
};

enum VGImageParamType : int32_t {
    VG_IMAGE_FORMAT = 0x1E00,
    VG_IMAGE_WIDTH = 0x1E01,
    VG_IMAGE_HEIGHT = 0x1E02,
};

// Pixels in memory, as their bytes follow each other.
enum VGImageFormat : int32_t {
    VG_sRGBA_8888 = 1,
    VG_sRGBA_8888_PRE = 2,  // premultiplied
    VG_sRGB_565 = 3,        // one little-endian word
    VG_A_8 = 11,
    VG_sRGB_888_ZKI = 15,
    VG_sARGB_8888_PRE = 66,
};

enum VGPaintMode : uint32_t { VG_STROKE_PATH = 1, VG_FILL_PATH = 2 };

// A segment command is a type, and VG_RELATIVE when its coordinates count from the current point.
enum VGPathSegment : uint8_t {
    VG_ABSOLUTE = 0,
    VG_RELATIVE = 1,
    VG_CLOSE_PATH = 0,
    VG_MOVE_TO = 2,
    VG_LINE_TO = 4,
    VG_HLINE_TO = 6,
    VG_VLINE_TO = 8,
    VG_QUAD_TO = 10,
    VG_CUBIC_TO = 12,
    VG_SQUAD_TO = 14,
    VG_SCUBIC_TO = 16,
    VG_SCCWARC_TO = 18,
    VG_SCWARC_TO = 20,
    VG_LCCWARC_TO = 22,
    VG_LCWARC_TO = 24,
};

inline constexpr int32_t VG_PATH_FORMAT_STANDARD = 0;

// What one unit of the coordinates means as they come in.
enum VGPathDatatype : int32_t {
    VG_PATH_DATATYPE_S_8 = 0,   // 1/65536
    VG_PATH_DATATYPE_S_16 = 1,  // 1/16
    VG_PATH_DATATYPE_S_32 = 2,  // 1/32
    VG_PATH_DATATYPE_F = 3,     // 1
};

enum VGPathCapabilities : uint32_t {
    VG_PATH_CAPABILITY_APPEND_FROM = 1,
    VG_PATH_CAPABILITY_APPEND_TO = 2,
    VG_PATH_CAPABILITY_MODIFY = 4,
    VG_PATH_CAPABILITY_TRANSFORM_FROM = 8,
    VG_PATH_CAPABILITY_TRANSFORM_TO = 16,
    VG_PATH_CAPABILITY_INTERPOLATE_FROM = 32,
    VG_PATH_CAPABILITY_INTERPOLATE_TO = 64,
    VG_PATH_CAPABILITY_PATH_LENGTH = 128,
    VG_PATH_CAPABILITY_POINT_ALONG_PATH = 256,
    VG_PATH_CAPABILITY_TANGENT_ALONG_PATH = 512,
    VG_PATH_CAPABILITY_PATH_BOUNDS = 1024,
    VG_PATH_CAPABILITY_PATH_TRANSFORMED_BOUNDS = 2048,
    VG_PATH_CAPABILITY_ALL = 4095,
};

enum VGStringID : int32_t {
    VG_VENDOR = 0x2300,
    VG_RENDERER = 0x2301,
    VG_VERSION = 0x2302,
    VG_EXTENSIONS = 0x2303,
};
