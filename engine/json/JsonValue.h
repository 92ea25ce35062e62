#pragma once

#include "engine/collections/Dictionary.h"
#include "engine/text/Format.h"

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <ranges>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

class JsonValue;

using JsonList = std::vector<JsonValue>;

// An object of JSON, in the order of the text. Members are read by the type that the caller expects; one that is
// missing, null or of another kind reads as none:
//
//     if (const std::string* alias = reply.Find<std::string>("alias")) ...
//     const int score = reply.Get<int>("score"); // 0 when there is none
//     const bool isNew = reply.Get("is_new", true);
class JsonDictionary : public Dictionary<std::string, JsonValue>
{
public:
    using Dictionary::Dictionary;
    using Dictionary::Find;

    // As JsonValue::As: a pointer to a text, list or dictionary, an optional number or boolean.
    template<class T>
    auto Find(std::string_view key) const;

    template<class T>
    T Get(std::string_view key, T fallback = {}) const;
};

enum class JsonKind : std::uint8_t
{
    Null,
    Boolean,
    Integer,
    Unsigned, // Only for what the signed type can't hold; the reader never gives it.
    Single,   // Written with fewer digits than a double; the reader never gives it either.
    Double,
    Text,
    List,
    Dictionary
};
constexpr auto EnumNames(JsonKind)
{
    return NamesBetween<JsonKind::Null, JsonKind::Dictionary>();
}

// What a JsonValue holds as it is, and lends out by pointer.
template<class T>
concept JsonHeld = std::same_as<T, std::string> || std::same_as<T, JsonList> || std::same_as<T, JsonDictionary>;

template<class T>
concept JsonInteger = std::integral<T> && !std::same_as<T, bool>;

template<class T>
concept JsonMap = requires
{
    typename T::mapped_type;
};

template<class T>
concept JsonSequence = std::ranges::random_access_range<T> && !JsonMap<T>;

// Types that Format can write.
template<class T>
concept JsonText = std::constructible_from<FormatArgument, const T&> &&(std::is_class_v<T> || std::is_enum_v<T>);

// Any value of a JSON text. Whatever JSON can express converts to it: numbers, texts, and lists and maps of such. Other
// types become their text, as Format writes it: enumerations and dates, for example. Moving is cheap, and
// leaves null behind.
class JsonValue
{
public:
    JsonValue() = default;
    JsonValue(std::nullptr_t) {}
    template<std::same_as<bool> T>
    JsonValue(T value) : JsonValue(JsonKind::Boolean, {.m_boolean = value})
    {
    }
    template<JsonInteger T>
    JsonValue(T value) : JsonValue(JsonKind::Integer, {.m_integer = std::int64_t(value)})
    {
        if (!std::in_range<std::int64_t>(value))
            m_kind = JsonKind::Unsigned;
    }
    JsonValue(float number) : JsonValue(JsonKind::Single, {.m_single = number}) {}
    JsonValue(double number) : JsonValue(JsonKind::Double, {.m_double = number}) {}
    JsonValue(std::string text) : JsonValue(JsonKind::Text, {.m_text = new std::string(std::move(text))}) {}
    JsonValue(std::string_view text) : JsonValue(std::string(text)) {}
    JsonValue(const char* text) : JsonValue(std::string(text)) {}
    JsonValue(char character) : JsonValue(std::string(1, character)) {}
    JsonValue(char16_t character);
    JsonValue(JsonList list);
    JsonValue(JsonDictionary dictionary);

    template<JsonSequence List>
    JsonValue(const List& list) : JsonValue(JsonList(std::ranges::begin(list), std::ranges::end(list)))
    {
    }
    template<JsonMap Map>
    JsonValue(const Map& map) : JsonValue(JsonDictionary())
    {
        for (const auto& [key, value] : map)
        {
            if constexpr (std::convertible_to<decltype(key), std::string>)
                (*m_content.m_dictionary)[key] = value;
            else
                (*m_content.m_dictionary)[Format("{0}", key)] = value;
        }
    }

    template<JsonText T>
    JsonValue(const T& value) : JsonValue(Format("{0}", value))
    {
    }

    JsonValue(JsonValue&& other) noexcept : JsonValue(std::exchange(other.m_kind, JsonKind::Null), other.m_content) {}
    JsonValue(const JsonValue& other);
    JsonValue& operator=(JsonValue other) noexcept
    {
        std::swap(m_kind, other.m_kind);
        std::swap(m_content, other.m_content);
        return *this;
    }
    ~JsonValue()
    {
        if (m_kind >= JsonKind::Text)
            Free();
    }

    JsonKind Kind() const { return m_kind; }
    bool IsNull() const { return m_kind == JsonKind::Null; }

    // The value if it is of the expected type, or none: a pointer for std::string, JsonList and JsonDictionary, an
    // optional for bool and numbers. Any number reads as every type of number: halves round to the even neighbour, and
    // one that doesn't fit the type is a std::overflow_error.
    template<JsonHeld T>
    const T* As() const
    {
        return Held<T>();
    }
    template<JsonHeld T>
    T* As()
    {
        return Held<T>();
    }
    template<std::same_as<bool> T>
    std::optional<T> As() const
    {
        return m_kind == JsonKind::Boolean ? std::optional(m_content.m_boolean) : std::nullopt;
    }
    template<std::floating_point T>
    std::optional<T> As() const
    {
        return ToDouble();
    }
    template<JsonInteger T>
    std::optional<T> As() const
    {
        using Limits = std::numeric_limits<T>;
        constexpr auto Most = std::min<std::uint64_t>(Limits::max(), std::numeric_limits<std::int64_t>::max());
        return ToInteger(Limits::min(), std::int64_t(Most));
    }

    // Calls the visitor with what the value holds, by its own type; with a nullptr for null.
    template<class Visitor>
    auto Visit(Visitor&& visitor) const;

    bool operator==(const JsonValue& other) const;

private:
    union Content
    {
        std::int64_t m_integer;
        std::uint64_t m_unsigned;
        bool m_boolean;
        float m_single;
        double m_double;
        std::string* m_text;
        JsonList* m_list;
        JsonDictionary* m_dictionary;
    };

    JsonValue(JsonKind kind, Content content) : m_kind(kind), m_content(content) {}

    template<JsonHeld T>
    T* Held() const;
    void Free();
    std::optional<double> ToDouble() const;
    std::optional<std::int64_t> ToInteger(std::int64_t least, std::int64_t most) const;

    JsonKind m_kind = JsonKind::Null;
    Content m_content{};
};

template<JsonHeld T>
T* JsonValue::Held() const
{
    if constexpr (std::same_as<T, std::string>)
        return m_kind == JsonKind::Text ? m_content.m_text : nullptr;
    else if constexpr (std::same_as<T, JsonList>)
        return m_kind == JsonKind::List ? m_content.m_list : nullptr;
    else
        return m_kind == JsonKind::Dictionary ? m_content.m_dictionary : nullptr;
}

template<class Visitor>
auto JsonValue::Visit(Visitor&& visitor) const
{
    switch (m_kind)
    {
    case JsonKind::Boolean:
        return visitor(m_content.m_boolean);
    case JsonKind::Integer:
        return visitor(m_content.m_integer);
    case JsonKind::Unsigned:
        return visitor(m_content.m_unsigned);
    case JsonKind::Single:
        return visitor(m_content.m_single);
    case JsonKind::Double:
        return visitor(m_content.m_double);
    case JsonKind::Text:
        return visitor(*m_content.m_text);
    case JsonKind::List:
        return visitor(*m_content.m_list);
    case JsonKind::Dictionary:
        return visitor(*m_content.m_dictionary);
    default:
        return visitor(nullptr);
    }
}

template<class T>
auto JsonDictionary::Find(std::string_view key) const
{
    const JsonValue* value = Find(key);
    return value ? value->As<T>() : decltype(value->As<T>())();
}

template<class T>
T JsonDictionary::Get(std::string_view key, T fallback) const
{
    const auto value = Find<T>(key);
    return value ? *value : std::move(fallback);
}

} // namespace Engine
