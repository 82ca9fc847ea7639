/*
 * Picks the function that prepares the cover from the type of the paint in use; gradients report
 * success, the others their own result.
 */
#include "vg/paint/cover.h"

bool prepare_cover(VGContext& context, const PaintedArea& area, Cover& cover)
{
    ZVGPaint& paint = current_paint(context, area.mode);
    switch (paint.type) {
        case VG_PAINT_TYPE_LINEAR_GRADIENT:
            prepare_linear_gradient(context, area, paint);
            return true;
        case VG_PAINT_TYPE_RADIAL_GRADIENT:
            prepare_radial_gradient(context, area, paint, cover);
            return true;
        default:
            // Every other type comes here, and without a pattern becomes a colour.
            return has_pattern(paint) ? prepare_pattern(context, area, paint)
                                      : prepare_color(context, area, paint, cover);
    }
}
