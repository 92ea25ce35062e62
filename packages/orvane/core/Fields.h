#pragma once

#include "engine/json/JsonValue.h"
#include "engine/time/DateTime.h"

#include <concepts>
#include <exception>
#include <limits>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace Orvane
{

// A value for which the back-end isn't strict about the kind: numbers may come as texts, flags as numbers, and null
// stands for nothing, zero or false. Texts, integers, bool and Engine::DateTime can be asked for; what has no such
// meaning is a std::invalid_argument.
template<class T>
T ConvertTo(const Engine::JsonValue& value);
template<>
std::string ConvertTo(const Engine::JsonValue& value);
template<>
bool ConvertTo(const Engine::JsonValue& value);
template<>
Engine::DateTime ConvertTo(const Engine::JsonValue& value);
template<>
std::int64_t ConvertTo(const Engine::JsonValue& value);
template<>
std::int32_t ConvertTo(const Engine::JsonValue& value);

// The fields of a record with such values.
class Fields
{
public:
    explicit Fields(const Engine::JsonDictionary& data) : m_data(data) {}

    template<class T>
    T Get(std::string_view key) const
    {
        if (const Engine::JsonValue* value = m_data.Find(key))
            return ConvertTo<T>(*value);
        throw std::invalid_argument("There is no \"" + std::string(key) + "\".");
    }
    // None when there is no such field.
    template<class T>
    std::optional<T> Find(std::string_view key) const
    {
        const Engine::JsonValue* value = m_data.Find(key);
        return value ? std::optional(ConvertTo<T>(*value)) : std::nullopt;
    }
    // A list or an object, which has to be one.
    template<Engine::JsonHeld T>
    const T& Member(std::string_view key) const
    {
        if (const T* member = m_data.Find<T>(key))
            return *member;
        throw std::invalid_argument("There is no \"" + std::string(key) + "\".");
    }

private:
    const Engine::JsonDictionary& m_data;
};

void LogUnreadable(std::string_view failure, const Engine::JsonDictionary& data, const std::exception& error);

// A record from the back-end's data, or none when the reader raises an error. Then the log tells why.
//
//     const std::optional<Match> match = ReadRecord(data, "Can't read a match.", ReadMatch);
template<class Read>
auto ReadRecord(const Engine::JsonDictionary& data, std::string_view failure, Read read)
    -> std::optional<std::invoke_result_t<Read, const Engine::JsonDictionary&>>
{
    try
    {
        return read(data);
    }
    catch (const std::exception& error)
    {
        LogUnreadable(failure, data, error);
        return std::nullopt;
    }
}

} // namespace Orvane
