#include "engine/maths/Matrix.h"

namespace Engine
{

Matrix Matrix::Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale)
{
    const Vector3 x = rotation * Vector3{scale.x, 0, 0};
    const Vector3 y = rotation * Vector3{0, scale.y, 0};
    const Vector3 z = rotation * Vector3{0, 0, scale.z};
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix operator*(const Matrix& a, const Matrix& b)
{
    Matrix product;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            product.At(row, column) = a.At(row, 0) * b.At(0, column) + a.At(row, 1) * b.At(1, column) +
                                      a.At(row, 2) * b.At(2, column) + a.At(row, 3) * b.At(3, column);
    return product;
}

Vector4 operator*(const Matrix& m, const Vector4& v)
{
    const auto row = [&](int i) { return m.At(i, 0) * v.x + m.At(i, 1) * v.y + m.At(i, 2) * v.z + m.At(i, 3) * v.w; };
    return {row(0), row(1), row(2), row(3)};
}

Matrix Inverse(const Matrix& matrix)
{
    // By the determinants of the upper and the lower two rows.
    const auto minor = [&](int row, int a, int b)
    { return matrix.At(row, a) * matrix.At(row + 1, b) - matrix.At(row, b) * matrix.At(row + 1, a); };
    const float u01 = minor(0, 0, 1), u02 = minor(0, 0, 2), u03 = minor(0, 0, 3);
    const float u12 = minor(0, 1, 2), u13 = minor(0, 1, 3), u23 = minor(0, 2, 3);
    const float l01 = minor(2, 0, 1), l02 = minor(2, 0, 2), l03 = minor(2, 0, 3);
    const float l12 = minor(2, 1, 2), l13 = minor(2, 1, 3), l23 = minor(2, 2, 3);

    const float determinant = u01 * l23 - u02 * l13 + u03 * l12 + u12 * l03 - u13 * l02 + u23 * l01;
    if (determinant == 0)
        return {{}};

    const float s = 1 / determinant;
    const auto& m = matrix;
    Matrix inverse;
    inverse.At(0, 0) = s * (m.At(1, 1) * l23 - m.At(1, 2) * l13 + m.At(1, 3) * l12);
    inverse.At(0, 1) = s * (-m.At(0, 1) * l23 + m.At(0, 2) * l13 - m.At(0, 3) * l12);
    inverse.At(0, 2) = s * (m.At(3, 1) * u23 - m.At(3, 2) * u13 + m.At(3, 3) * u12);
    inverse.At(0, 3) = s * (-m.At(2, 1) * u23 + m.At(2, 2) * u13 - m.At(2, 3) * u12);
    inverse.At(1, 0) = s * (-m.At(1, 0) * l23 + m.At(1, 2) * l03 - m.At(1, 3) * l02);
    inverse.At(1, 1) = s * (m.At(0, 0) * l23 - m.At(0, 2) * l03 + m.At(0, 3) * l02);
    inverse.At(1, 2) = s * (-m.At(3, 0) * u23 + m.At(3, 2) * u03 - m.At(3, 3) * u02);
    inverse.At(1, 3) = s * (m.At(2, 0) * u23 - m.At(2, 2) * u03 + m.At(2, 3) * u02);
    inverse.At(2, 0) = s * (m.At(1, 0) * l13 - m.At(1, 1) * l03 + m.At(1, 3) * l01);
    inverse.At(2, 1) = s * (-m.At(0, 0) * l13 + m.At(0, 1) * l03 - m.At(0, 3) * l01);
    inverse.At(2, 2) = s * (m.At(3, 0) * u13 - m.At(3, 1) * u03 + m.At(3, 3) * u01);
    inverse.At(2, 3) = s * (-m.At(2, 0) * u13 + m.At(2, 1) * u03 - m.At(2, 3) * u01);
    inverse.At(3, 0) = s * (-m.At(1, 0) * l12 + m.At(1, 1) * l02 - m.At(1, 2) * l01);
    inverse.At(3, 1) = s * (m.At(0, 0) * l12 - m.At(0, 1) * l02 + m.At(0, 2) * l01);
    inverse.At(3, 2) = s * (-m.At(3, 0) * u12 + m.At(3, 1) * u02 - m.At(3, 2) * u01);
    inverse.At(3, 3) = s * (m.At(2, 0) * u12 - m.At(2, 1) * u02 + m.At(2, 2) * u01);
    return inverse;
}

} // namespace Engine
