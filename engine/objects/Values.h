/*
 * Passes values through an Archive, which gets the present one and may replace it, so the same
 * code serves both directions. VisitValue picks the way at compile time: the value's own Visit, an
 * overload in Detail or a plain Archive::Value. Lists call VisitValue again for their items, so
 * they can nest. Numbers, enumerations and lists of fixed size are checked on the way, and Fail is
 * called for what doesn't fit.
 */
#pragma once

#include "engine/maths/Matrix.h"
#include "engine/objects/Archive.h"
#include "engine/objects/Type.h"
#include "engine/text/EnumNames.h"
#include "engine/text/Trim.h"
#include "engine/time/DateTime.h"

#include <array>
#include <concepts>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

template<class T>
void VisitValue(Archive& archive, T& value);

namespace Detail
{

inline void VisitFloats(Archive& archive, std::initializer_list<float*> values)
{
    if (archive.ListSize(values.size()) != values.size())
        archive.Fail("the number of items is wrong");
    std::size_t index = 0;
    for (float* value : values)
    {
        archive.BeginItem(index++);
        archive.Value(*value);
        archive.EndItem();
    }
}

template<std::integral T>
void VisitInteger(Archive& archive, T& value)
{
    // Goes through 64 bits so that a number too large for T is noticed and not cut: 300 for an
    // unsigned 8-bit T fails instead of becoming 44.
    auto number = std::int64_t(value);
    archive.Value(number);
    if (!std::in_range<T>(number))
        archive.Fail("the number is out of range");
    value = T(number);
}

template<class T>
void VisitEnum(Archive& archive, T& value)
{
    auto number = std::underlying_type_t<T>(value);
    VisitInteger(archive, number);
    value = T(number);
}

template<NamedEnum T>
void VisitEnum(Archive& archive, T& value)
{
    std::string text = EnumToText(value);
    archive.Value(text);
    const auto read = EnumFromText<T>(Trim(text));
    // Fail must not return, as read is empty then and is used below. A value that parses but has
    // no name leaves the old one in place.
    if (!read)
        archive.Fail("unknown name '" + text + "'");
    if (HasName(*read))
        value = *read;
}

template<class T>
void Visit(Archive& archive, Ref<T>& value)
{
    Ref<Object> object = value;
    archive.Value(object, Type::Of<T>());
    // The cast checks nothing, so the archive has to give an object of the type passed to it, or
    // none.
    value = static_cast<T*>(object.Get());
}

template<class T>
void Visit(Archive& archive, std::vector<T>& value)
{
    value.resize(archive.ListSize(value.size()));
    std::size_t count = 0;
    for (std::size_t i = 0; i < value.size(); ++i)
    {
        archive.BeginItem(i);
        // Goes to count and not to i, so that the next item takes the place of one that EndItem
        // doesn't count. If that is the second of three, the third lands at index 1 and the list
        // ends with size 2.
        VisitValue(archive, value[count]);
        count += archive.EndItem();
    }
    value.resize(count);
}

template<class T, std::size_t N>
void Visit(Archive& archive, std::array<T, N>& value)
{
    if (archive.ListSize(N) != N)
        archive.Fail("the number of items is wrong");
    for (std::size_t i = 0; i < N; ++i)
    {
        archive.BeginItem(i);
        VisitValue(archive, value[i]);
        archive.EndItem();
    }
}

// As its ticks, without its kind.
inline void Visit(Archive& archive, DateTime& date)
{
    std::int64_t ticks = date.Ticks();
    archive.Value(ticks);
    if (ticks < 0 || ticks > DateTime::MaxTicks)
        archive.Fail("there is no such moment");
    date = DateTime(ticks, date.GetKind());
}

inline void Visit(Archive& archive, Vector2& v)
{
    VisitFloats(archive, {&v.x, &v.y});
}
inline void Visit(Archive& archive, Vector3& v)
{
    VisitFloats(archive, {&v.x, &v.y, &v.z});
}
inline void Visit(Archive& archive, Vector4& v)
{
    VisitFloats(archive, {&v.x, &v.y, &v.z, &v.w});
}
inline void Visit(Archive& archive, Quaternion& q)
{
    VisitFloats(archive, {&q.x, &q.y, &q.z, &q.w});
}
inline void Visit(Archive& archive, Matrix& m)
{
    Visit(archive, m.m_values);
}
inline void Visit(Archive& archive, Colour& c)
{
    VisitFloats(archive, {&c.r, &c.g, &c.b, &c.a});
}
inline void Visit(Archive& archive, Rect& r)
{
    VisitFloats(archive, {&r.x, &r.y, &r.width, &r.height});
}

} // namespace Detail

// Takes numbers, texts, enumerations (by name if they have names), vectors, dates, references, lists, and records and
// all else that has a function `void Visit(Archive&)`.
template<class T>
void VisitValue(Archive& archive, T& value)
{
    // Overloads of Detail::Visit must be declared above this point, as a qualified name is looked
    // up where the template is defined. Integers are kept from the plain Archive::Value so that
    // they get the range check of VisitInteger; bool is integral too, but std::in_range doesn't
    // take it, hence its own branch.
    if constexpr (requires { value.Visit(archive); })
        value.Visit(archive);
    else if constexpr (requires { Detail::Visit(archive, value); })
        Detail::Visit(archive, value);
    else if constexpr (requires { archive.Value(value); } && !std::integral<T>)
        archive.Value(value);
    else if constexpr (std::same_as<T, bool>)
        archive.Value(value);
    else if constexpr (std::is_enum_v<T>)
        Detail::VisitEnum(archive, value);
    else
    {
        static_assert(std::integral<T>, "A record names its fields in a Visit function");
        Detail::VisitInteger(archive, value);
    }
}

} // namespace Engine
