#pragma once

#include "engine/maths/Quaternion.h"
#include "packages/rollback/Frame.h"

#include <bit>
#include <concepts>
#include <type_traits>

// The byte format of every record and message that peers exchange: values one after another, little-endian, without
// tags or padding. A reader has to ask for them in the order in which they were written.
namespace Rollback
{

static_assert(std::endian::native == std::endian::little);

// A number with a type of its own, such as Frame.
template<class T>
concept NumberType = std::integral<typename T::Number> && sizeof(T) == sizeof(typename T::Number);

// Written as it stands in memory. An enumeration takes the size of its underlying type.
template<class T>
concept ByteValue = std::is_arithmetic_v<T> || std::is_enum_v<T> || std::same_as<T, Engine::Vector3> ||
    std::same_as<T, Engine::Quaternion> || NumberType<T>;

// A text is a 32-bit count of its 16-bit units, followed by the units: whole, or the low 8 bits of each alone. The
// reader has to know which.
enum class TextForm
{
    OneByte,
    TwoBytes
};

constexpr std::size_t UnitSize(TextForm form)
{
    return form == TextForm::OneByte ? 1 : 2;
}

} // namespace Rollback
