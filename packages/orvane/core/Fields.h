#pragma once

#include "engine/time/DateTime.h"
#include "engine/json/JsonValue.h"

#include <concepts>
#include <exception>
#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{

// The fields of a record for which the back-end isn't strict about the kinds: numbers may come as texts, flags as
// numbers, and null stands for nothing, zero or false. Texts, integers, bool and Engine::DateTime can be asked for.
// What has no such meaning is a std::exception.
//
//     return ReadRecord(data, "Can't read a match", [](const Fields& fields) {
//         return Match{fields.Get<std::string>("id"), fields.Find<int>("points").value_or(0)};
//     });
class Fields
{
public:
    explicit Fields(const Engine::JsonDictionary& data) : m_data(data) {}

    template<class T>
    T Get(std::string_view key) const;
    // None when there is no such field.
    template<class T>
    std::optional<T> Find(std::string_view key) const
    {
        return m_data.ContainsKey(key) ? std::optional(Get<T>(key)) : std::nullopt;
    }

private:
    std::int64_t GetInteger(std::string_view key, std::int64_t least, std::int64_t most) const;

    const Engine::JsonDictionary& m_data;
};

template<>
std::string Fields::Get(std::string_view key) const;
template<>
bool Fields::Get(std::string_view key) const;
template<>
Engine::DateTime Fields::Get(std::string_view key) const;

template<class T>
T Fields::Get(std::string_view key) const
{
    static_assert(std::signed_integral<T>);
    return T(GetInteger(key, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
}

void LogUnreadable(std::string_view failure, const Engine::JsonDictionary& data, const std::exception& error);

// A record from the back-end's data, or none when the data doesn't hold one. Then the log tells why.
template<class Read>
auto ReadRecord(const Engine::JsonDictionary& data, std::string_view failure, Read read)
    -> std::optional<std::invoke_result_t<Read, const Fields&>>
{
    try
    {
        return read(Fields(data));
    }
    catch (const std::exception& error)
    {
        LogUnreadable(failure, data, error);
        return std::nullopt;
    }
}

} // namespace Orvane
