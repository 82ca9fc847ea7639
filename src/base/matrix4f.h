// 4 x 4 float matrices as GL takes them: column after column, the translation in elements 12 to 14.

#pragma once

struct MATRIX4f {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    float& operator[](int element) { return m[element]; }
    float operator[](int element) const { return m[element]; }
    bool operator==(const MATRIX4f&) const = default;
};

// dst = a x b: a point is mapped by b first. Each product and each sum is rounded on its own, in
// this order.
inline void j3_MATRIX4f_Multiply(MATRIX4f& dst, const MATRIX4f& a, const MATRIX4f& b)
{
    MATRIX4f product;
    for (int column = 0; column < 16; column += 4) {
        for (int row = 0; row < 4; ++row) {
            product[column + row] =
                ((a[row + 4] * b[column + 1] + a[row] * b[column]) + a[row + 8] * b[column + 2]) +
                a[row + 12] * b[column + 3];
        }
    }
    dst = product;
}
