/*
 * Multiplies and inverts affine matrices stored column by column, taking their bottom row to be 0,
 * 0, 0, 1 without reading it.
 */
#include "j3/math/float_matrix.h"

void j3_MATRIX4f_Multiply4x3(MATRIX4f& dst, const MATRIX4f& a, const MATRIX4f& b)
{
    // Starts as the identity, which supplies the bottom row that the loops skip. Being a local, it
    // lets dst be a or b.
    MATRIX4f product;
    for (int column = 0; column < 16; column += 4) {
        for (int row = 0; row < 3; ++row) {
            product[column + row] =
                (a[row + 4] * b[column + 1] + a[row] * b[column]) + a[row + 8] * b[column + 2];
        }
    }
    // The last column of b ends in an unread 1, which brings in the translation of a whole.
    for (int i = 12; i < 15; ++i) product[i] += a[i];
    dst = product;
}

bool j3_MATRIX4f_Inverse4x3(MATRIX4f& dst, const MATRIX4f& src)
{
    // All elements are copied out before dst is cleared, since dst may be src.
    const float a = src[0], b = src[1], c = src[2], d = src[4], e = src[5], f = src[6], g = src[8],
                h = src[9], i = src[10];
    const float x = src[12], y = src[13], z = src[14];
    const float fh = f * h, ei = e * i, fg = f * g, id = i * d, hd = h * d, eg = e * g;
    const float hc = h * c, ib = i * b, fb = f * b, ec = e * c;
    const float ai = a * i, gc = g * c, dc = d * c, af = a * f;
    const float bg = b * g, ah = a * h, ae = a * e, bd = b * d;

    const float determinant = -(a * fh) + a * ei + b * fg - b * id + c * hd - c * eg;
    dst = {};
    if (determinant == 0) return false;

    const float inverse = 1 / determinant;
    dst[0] = (ei - fh) * inverse;
    dst[1] = (hc - ib) * inverse;
    dst[2] = (fb - ec) * inverse;
    dst[4] = (fg - id) * inverse;
    dst[5] = (ai - gc) * inverse;
    dst[6] = (dc - af) * inverse;
    dst[8] = (hd - eg) * inverse;
    dst[9] = (bg - ah) * inverse;
    dst[10] = (ae - bd) * inverse;
    // The new translation is minus the inverted 3 x 3 part times the old one, with the products
    // written out.
    dst[12] = -(x * ei - x * fh + y * fg - y * id + z * hd - z * eg) * inverse;
    dst[13] = -(x * hc - x * ib + y * ai - y * gc + z * bg - z * ah) * inverse;
    dst[14] = -(x * fb - x * ec + y * dc - y * af + z * ae - z * bd) * inverse;
    return true;
}
