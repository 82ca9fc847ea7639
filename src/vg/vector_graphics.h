// Vector graphics on OpenGL ES 2.0, after the OpenVG 1.1 interface: paths, paints, images and
// offscreen targets, drawn into the framebuffer that is bound.
//
// There is one context. Without it every function does nothing and returns 0; only ovgGetError says
// so. A call that cannot be done changes nothing and leaves an error, which stays until ovgGetError
// reads it, whoever made the call: drop a pending error before work whose success you ask for.
// Running out of memory is such an error too; no exception leaves these functions.
//
// Paths, paints and images are known by handles. Whoever makes one destroys it; the context
// destroys what is left. Surface coordinates are pixels and count y from the bottom, as GL does;
// paths have the coordinates that their matrix gives them.

#pragma once

#include <cstdint>
#include <span>

#include "base/rectangles.h"
#include "vg/constants.h"
#include "vg/image/draw_target.h"

struct PlayerHandle;

// A path, paint or image; 0 for none.
using VGHandle = uint32_t;

// An offscreen target; 0 for none. Numbers start with 1 in each context and do not come back.
using VGFboId = uint32_t;

// ---- The context

// The player that the next context works for.
void vgSetDeviceZKI(PlayerHandle* device);

// Makes the context for a surface of this size in pixels; GL must be current. 1 on success, also
// when there is a context already, which keeps its size; 0 when memory ends.
int32_t vgCreateContextZKI(int32_t width, int32_t height);
void vgResizeSurfaceZKI(int32_t width, int32_t height);

// Whether the surface has several samples for each pixel, which make edges smooth.
bool surface_has_samples();

void vgDestroyContextZKI();

// Takes GL back after others have drawn with it. They may leave any program, buffer binding and
// vertex array behind.
void vgUseLastProgramZKI();

// For others who draw with GL: whether it has textures this large.
bool fits_texture(int32_t width, int32_t height);

// Whether GL can repeat a texture of this size, and have smaller copies of it. Some show black
// unless its sides are powers of 2.
bool can_repeat_texture(int32_t width, int32_t height);

// A GL program, which the caller deletes, with its attributes numbered in the order of their names.
// 0, with `name` in the log, when it does not compile or link.
uint32_t build_gl_program(const char* name, const char* vertex_stage, const char* fragment_stage,
                          std::span<const char* const> attributes);

// While it lives nobody else uses GL, so that draws need not set again what they have set before.
// They nest, and end before the context does.
class RunOfDraws {
public:
    RunOfDraws();
    ~RunOfDraws();
    RunOfDraws(const RunOfDraws&) = delete;
    RunOfDraws& operator=(const RunOfDraws&) = delete;
};

// Lets others draw in the middle of a run, until vgUseLastProgramZKI.
void hand_over_gl();

// The first error since the last call, and forgets it; VG_NO_CONTEXT_ERROR without a context.
VGErrorCode ovgGetError();

// Fills a rectangle of the framebuffer that is bound with the clear colour, whatever the scissor
// rectangles, and clears its depth and stencil.
void ovgClear(int32_t x, int32_t y, int32_t width, int32_t height);

// ---- Parameters
//
// Those with one value are set and read by the functions without a count.

void ovgSeti(int32_t parameter, int32_t value);
void ovgSetf(int32_t parameter, float value);
void ovgSetiv(int32_t parameter, int32_t count, const int32_t* values);
void ovgSetfv(int32_t parameter, int32_t count, const float* values);
int32_t ovgGeti(int32_t parameter);
float ovgGetf(int32_t parameter);

void ovgSetParameteri(VGHandle object, int32_t parameter, int32_t value);
void ovgSetParameterfv(VGHandle object, int32_t parameter, int32_t count, const float* values);

// ---- Matrices
//
// They work on the matrix that VG_MATRIX_MODE selects. Nine floats stand column by column: scale x,
// shear y, 0, shear x, scale y, 0, translate x, translate y, 1.

void ovgLoadIdentity();
void ovgLoadMatrix(const float* matrix);

// ---- Paints
//
// The matrix from paint to user leads to the coordinates of the path that is drawn, not to the
// surface.

VGHandle ovgCreatePaint();

// Where the paint is still set, the default paint (opaque black) takes its place.
void ovgDestroyPaint(VGHandle paint);

// Sets the paint of one mode (both: the fill paint) and clears that of the other. 0 sets the
// default paint.
void ovgSetPaint(VGHandle paint, uint32_t paint_modes);

// Colours as 0xRRGGBBAA.
void ovgSetColor(VGHandle paint, uint32_t color);

// The paint only refers to the image. Once that is destroyed, nothing is drawn with the paint.
void ovgPaintPattern(VGHandle paint, VGHandle image);

// Sends the colours of a pattern through a 4 x 4 matrix (16 values, column by column) and four
// additions.
void ovgSetColorMatrixZKI(VGHandle paint, int32_t enable, const float* values);

// ---- Paths

VGHandle ovgCreatePath(int32_t format, int32_t datatype, float scale, float bias,
                       int32_t segment_capacity_hint, int32_t coordinate_capacity_hint,
                       uint32_t capabilities);
void ovgDestroyPath(VGHandle path);

// Curves are flattened at each call: append all segments at once.
void ovgAppendPathData(VGHandle path, int32_t segment_count, const uint8_t* segments,
                       const void* coordinates);

// Append only the flattened outline of the source: as it is, or mapped by the matrix from path to
// surface.
void ovgCopyPathZKI(VGHandle destination, VGHandle source);
void ovgSimpleTransformPathZKI(VGHandle destination, VGHandle source);

void ovgPathBounds(VGHandle path, float* min_x, float* min_y, float* width, float* height);

// Whether filling the path is the same as filling its bounds.
bool is_upright_rectangle(VGHandle path);

// Fills the path and draws its line, as the bits of VGPaintMode say, with the paints that are set.
void ovgDrawPath(VGHandle path, uint32_t paint_modes);

// ---- Images
//
// An image lives in GL only. `stride` is the number of bytes from one row to the next, or negative
// for rows without gaps. Row 0 is the lowest on the surface.

VGHandle ovgCreateImage(int32_t format, int32_t width, int32_t height, uint32_t allowed_quality);
void ovgDestroyImage(VGHandle image);

// Pixels outside the rectangle become 0.
void ovgImageSubData(VGHandle image, const void* data, int32_t stride, int32_t format, int32_t x,
                     int32_t y, int32_t width, int32_t height);
void ovgDrawImage(VGHandle image);

// From the framebuffer that is bound.
void ovgReadPixels(void* data, int32_t stride, int32_t format, int32_t x, int32_t y, int32_t width,
                   int32_t height);

// ---- Offscreen targets

// A transparent black target with depth and stencil, or 0. What is active stays active.
VGFboId ovgCreateFboZKI(int32_t width, int32_t height);
void ovgDestroyFboZKI(VGFboId id);

// Sends all drawing into the target. This does not nest: hold a TargetScope around it. An unknown
// id, such as -1, only tells the library that a target is active.
void ovgActivateFboZKI(VGFboId id);

// Remembers where draws go, and sends them there again when it ends: the framebuffer that is bound,
// whoever bound it, the viewport and the projection. A target that is gone by then is replaced by
// the screen. Scopes nest; one that was moved from does nothing.
class TargetScope {
public:
    TargetScope();
    ~TargetScope();
    TargetScope(TargetScope&& other) noexcept;
    TargetScope& operator=(TargetScope&& other) noexcept;

private:
    void put_back();

    bool is_active_ = false;
    DrawTarget target_;
    int32_t framebuffer_ = 0;
    int32_t viewport_[4] = {};
};

// Gives the framebuffer that is bound a depth and stencil buffer of its own, without which neither
// fills with holes nor wide lines come out right. It lives as long as the framebuffer; one that has
// both already keeps them. False when it cannot be had.
bool attach_depth_stencil(int32_t width, int32_t height);

// Makes a framebuffer of this size that somebody else has bound the active target.
void set_target_size(int32_t width, int32_t height);

// From now on what is drawn is multiplied by the alpha of this target, pixel on pixel; 0 ends it.
// Under a mask that does not exist nothing is drawn, and nothing into the mask itself.
void ovgSetMaskHandleZKI(VGFboId id);

// Draws a target at (x, y) in each scissor rectangle.
void ovgFbo2SurfaceZKI(VGFboId id, int32_t x, int32_t y);

// A turn in space, in degrees and in pixels of the surface.
struct TargetTurn {
    int32_t angle_x = 0, angle_y = 0;
    bool is_y_first = false;
    int32_t pivot_x = 0, pivot_y = 0;
    int32_t eye_x = 0, eye_y = 0, eye_distance = 0;
};

// Draws a target at (x, y), turned, in each scissor rectangle. No mask applies.
void draw_turned_target(VGFboId id, int32_t x, int32_t y, const TargetTurn& turn);

// Bends a target onto four corners, in cells of 32 pixels of its `width` and `height`.
void ovgDrawFrameBufferPerspectiveDrawZKI(VGFboId id, int32_t x0, int32_t y0, int32_t x1,
                                          int32_t y1, int32_t x2, int32_t y2, int32_t x3,
                                          int32_t y3, int32_t width, int32_t height);

// ---- Text images

// A part of the picture of a text, in pixels, and where it begins in the image that holds it.
struct TextPicturePart {
    int32_t x = 0, y = 0, width = 0, height = 0;
    int32_t image_x = 0, image_y = 0;
};

// Draws a part of a text inside `clip` (x, y, width, height). Parts that share an edge show no seam
// there, however they are turned.
//
// `surface_matrix` leads from the pixels of the picture to the surface, and stands column by
// column. With `transformed` the image's colours go through `color_transform` (as
// ovgSetColorMatrixZKI takes it); else an image of 4 `bytes_per_pixel` is drawn as it is, and any
// other gives the coverage for the colour in the additions.
void ovgDrawEditTextZKI(VGHandle image, const TextPicturePart& part,
                        std::span<const int32_t, 4> clip, std::span<const float, 9> surface_matrix,
                        std::span<const float, 20> color_transform, bool transformed,
                        int32_t bytes_per_pixel);

// ---- The player calls none of this

const char* ovgGetString(int32_t name);
int32_t ovgHardwareQuery(int32_t key, int32_t setting);

void ovgFinish();
void ovgFlush();

void ovgGetiv(int32_t parameter, int32_t count, int32_t* values);
void ovgGetfv(int32_t parameter, int32_t count, float* values);
int32_t ovgGetVectorSize(int32_t parameter);

void ovgSetParameterf(VGHandle object, int32_t parameter, float value);
void ovgSetParameteriv(VGHandle object, int32_t parameter, int32_t count, const int32_t* values);
int32_t ovgGetParameteri(VGHandle object, int32_t parameter);
float ovgGetParameterf(VGHandle object, int32_t parameter);
void ovgGetParameteriv(VGHandle object, int32_t parameter, int32_t count, int32_t* values);
void ovgGetParameterfv(VGHandle object, int32_t parameter, int32_t count, float* values);
int32_t ovgGetParameterVectorSize(VGHandle object, int32_t parameter);

void ovgGetMatrix(float* matrix);
void ovgMultMatrix(const float* matrix);
void ovgTranslate(float x, float y);
void ovgScale(float x, float y);
void ovgShear(float x, float y);
void ovgRotate(float degrees);

VGHandle ovgGetPaint(uint32_t paint_mode);

// The colour as 0xRRGGBBAA.
uint32_t ovgGetColor(VGHandle paint);

// With `nearest` the pixels of a pattern keep their edges.
void vgTextureFilterModeZKI(VGHandle paint, int32_t nearest);

void ovgClearPath(VGHandle path, uint32_t capabilities);
uint32_t ovgGetPathCapabilities(VGHandle path);
void ovgRemovePathCapabilities(VGHandle path, uint32_t capabilities);

// Curves are flattened at each of these calls.
void ovgModifyPathCoords(VGHandle path, int32_t start_segment, int32_t segment_count,
                         const void* coordinates);
void ovgAppendPath(VGHandle destination, VGHandle source);
void ovgTransformPath(VGHandle destination, VGHandle source);
void ovgInterpolatePath(VGHandle destination, VGHandle start, VGHandle end, float amount);

// Moves the path by sixteenths of a unit.
void vgUpdateTranslateZKI(VGHandle path, int32_t dx, int32_t dy);

void ovgPathTransformedBounds(VGHandle path, float* min_x, float* min_y, float* width,
                              float* height);

// Paths are not measured: these give 0 and write nothing.
float ovgPathLength(VGHandle path, int32_t start_segment, int32_t segment_count);
void ovgPointAlongPath(VGHandle path, int32_t start_segment, int32_t segment_count, float distance,
                       float* x, float* y, float* tangent_x, float* tangent_y);

// Between memory or an image and the framebuffer that is bound. Writing blends.
void ovgWritePixels(const void* data, int32_t stride, int32_t format, int32_t x, int32_t y,
                    int32_t width, int32_t height);
void ovgGetPixels(VGHandle destination, int32_t destination_x, int32_t destination_y,
                  int32_t source_x, int32_t source_y, int32_t width, int32_t height);

// Only tests its arguments: nothing is copied.
void ovgCopyPixels(int32_t destination_x, int32_t destination_y, int32_t source_x, int32_t source_y,
                   int32_t width, int32_t height);

// The rest of the interface for images has no effect here: they keep no copy of their pixels.
inline void ovgGetImageSubData(VGHandle, void*, int32_t, int32_t, int32_t, int32_t, int32_t,
                               int32_t)
{
}
inline void ovgClearImage(VGHandle, int32_t, int32_t, int32_t, int32_t) {}
inline void ovgCopyImage(VGHandle, int32_t, int32_t, VGHandle, int32_t, int32_t, int32_t, int32_t,
                         int32_t)
{
}
inline void ovgSetPixels(int32_t, int32_t, VGHandle, int32_t, int32_t, int32_t, int32_t) {}
inline void ovgMask(VGHandle, int32_t, int32_t, int32_t, int32_t, int32_t) {}
inline void ovgLookup(VGHandle, VGHandle, const uint8_t*, const uint8_t*, const uint8_t*,
                      const uint8_t*, int32_t, int32_t)
{
}
inline void ovgLookupSingle(VGHandle, VGHandle, const uint32_t*, int32_t, int32_t, int32_t) {}
inline VGHandle ovgChildImage(VGHandle, int32_t, int32_t, int32_t, int32_t) { return 0; }
inline VGHandle ovgGetParent(VGHandle) { return 0; }

// Sends all drawing back to the screen.
void ovgDeactivateFboZKI(VGFboId id);

int32_t ovgMaskCheckZKI();

// Copies a rectangle of the framebuffer that is bound into a target.
void vgSurface2FboZKI(VGFboId id, int32_t x, int32_t y);

// Draw a target at (x, y). The first can turn it about the x and y axes, in degrees, seen from an
// eye; the second draws into another target.
void ovgDrawFrameBufferImageZKI(VGFboId id, int32_t x, int32_t y, int32_t angle_x, int32_t pivot_dy,
                                int32_t angle_y, int32_t pivot_dx, int32_t order, int32_t eye_x,
                                int32_t eye_y, int32_t eye_distance);
void ovgFbo2FboZKI(VGFboId destination, VGFboId source, int32_t x, int32_t y);

// Draw a target through another one as a mask, each at its own place, where the two overlap: on
// what is active, or into a target.
void ovgFbo2SurfaceAlphaMaskZKI(VGFboId source, int32_t x, int32_t y, VGFboId mask, int32_t mask_x,
                                int32_t mask_y);
void ovgFboDrawAlphMaskZKI(VGFboId destination, VGFboId source, int32_t x, int32_t y, VGFboId mask,
                           int32_t mask_x, int32_t mask_y);

// Draw one target through another: moved by its red, or blurred by its brightness.
void vgDisplacementMapDrawZKI(VGFboId source, VGFboId map);
void ovgOutFocusDrawZKI(VGFboId source, VGFboId blur_map);

struct TransitionLayer {
    VGFboId id = 0;
    bool rotate = false;
    float scale = 1;
    float alpha = 1;
    bool blur = false;
};
void vgTransitionDrawZKI(const TransitionLayer& a, const TransitionLayer& b, bool landscape);

void vgDrawFrameBufferZKI(VGFboId id, float alpha);

// An outline around a rectangle, in the colour 0xRRGGBB.
void vgDrawBoundBoxZKI(int32_t x, int32_t y, int32_t width, int32_t height, uint32_t color);
void vgColorMask(bool red, bool green, bool blue, bool alpha);

// The interface has these for debugging; they have no effect.
inline void printDebugLog() {}
inline void vgWriteTGAZKI() {}
