#pragma once

#include "engine/maths/Quaternion.h"

#include <array>

namespace Engine
{

// Maps points of one space to another. The product a * b does b first, then a.
struct Matrix
{
    std::array<float, 16> m_values{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}; // Column by column.

    constexpr bool operator==(const Matrix&) const = default;
    constexpr float& At(int row, int column) { return m_values[std::size_t(column * 4 + row)]; }
    constexpr float At(int row, int column) const { return m_values[std::size_t(column * 4 + row)]; }

    // Scales first, then turns, then moves.
    static Matrix Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
};

Matrix operator*(const Matrix& a, const Matrix& b);
Vector4 operator*(const Matrix& m, const Vector4& v);

// All zero for a matrix that flattens space: there is no way back.
Matrix Inverse(const Matrix& matrix);

// For matrices that place things; Project is for those that show them.
constexpr Vector3 TransformDirection(const Matrix& matrix, const Vector3& d)
{
    const auto& m = matrix.m_values;
    return {
        m[0] * d.x + m[4] * d.y + m[8] * d.z, m[1] * d.x + m[5] * d.y + m[9] * d.z,
        m[2] * d.x + m[6] * d.y + m[10] * d.z};
}
constexpr Vector3 TransformPoint(const Matrix& matrix, const Vector3& p)
{
    return TransformDirection(matrix, p) + Vector3{matrix.m_values[12], matrix.m_values[13], matrix.m_values[14]};
}

} // namespace Engine
