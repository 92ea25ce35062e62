#pragma once

#include "engine/json/JsonValue.h"
#include "packages/orvane/core/Error.h"
#include "services/backend/server/Limits.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

namespace Backend
{

// Ends a call, and with it everything that the call has changed. The caller is told the reason.
class Refusal : public std::runtime_error
{
public:
    Refusal(Orvane::Error code, const std::string& reason) : std::runtime_error(reason), m_code(code) {}

    Orvane::Error Code() const { return m_code; }

private:
    Orvane::Error m_code;
};

// A text that is kept. Refused when it is longer than that.
inline const std::string& Bounded(const std::string& text, std::size_t most)
{
    if (text.size() > most)
        throw Refusal(Orvane::Error::Unknown, "A text is too long");
    return text;
}

// Seconds since 1970.
using Time = std::int64_t;

inline const Engine::JsonDictionary& AsObject(const Engine::JsonValue& value)
{
    if (const auto* object = value.As<Engine::JsonDictionary>())
        return *object;
    throw Refusal(Orvane::Error::Unknown, "This is no object");
}

// Refuses a list that asks for too much at once.
inline void CheckLength(std::size_t length, std::size_t most = Limits::List)
{
    if (length > most)
        throw Refusal(Orvane::Error::Unknown, "A list is too long");
}

// What a client lists, each once and in its order. Elements of other types are left out.
template<class T>
std::vector<T> Distinct(const Engine::JsonList& list, std::size_t most = Limits::List)
{
    CheckLength(list.size(), most);
    std::vector<T> elements;
    for (const Engine::JsonValue& value : list)
        if (const auto element = value.As<T>(); element && std::ranges::find(elements, *element) == elements.end())
            elements.push_back(*element);
    return elements;
}

// What a client asks for.
struct Call
{
    const Engine::JsonDictionary& m_arguments;
    Time m_time;
    std::int64_t m_user = 0;          // Who is signed in; nobody is 0.
    std::string_view m_language = {}; // That of the device: "pt-BR".

    // An argument that the call makes no sense without. It is refused when there is none of this type.
    template<class T>
    decltype(auto) Get(std::string_view key) const
    {
        return Require<T>(m_arguments, key);
    }

    // The same for a member of an argument.
    template<class T>
    static decltype(auto) Require(const Engine::JsonDictionary& arguments, std::string_view key)
    {
        const auto value = arguments.Find<T>(key);
        if (!value)
            throw Refusal(Orvane::Error::Unknown, "The argument '" + std::string(key) + "' is missing or malformed");
        if constexpr (Engine::JsonHeld<T>)
            return static_cast<const T&>(*value);
        else
            return T(*value);
    }
};

} // namespace Backend
