#include "packages/orvane/core/Fields.h"

#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"

#include <stdexcept>

namespace Orvane
{

namespace
{

[[noreturn]] void Refuse(std::string_view key)
{
    throw std::invalid_argument("The value of \"" + std::string(key) + "\" is missing or of another kind");
}

} // namespace

template<>
std::string Fields::Get(std::string_view key) const
{
    const Engine::JsonValue* value = m_data.Find(key);
    if (!value || value->Kind() >= Engine::JsonKind::List)
        Refuse(key);
    if (const auto* text = value->As<std::string>())
        return *text;
    return value->Visit(
        []<class T>(const T& content)
        {
            if constexpr (std::is_arithmetic_v<T>)
                return Engine::Format("{0}", content);
            else
                return std::string(); // Null.
        });
}

template<>
bool Fields::Get(std::string_view key) const
{
    const Engine::JsonValue* value = m_data.Find(key);
    if (const auto* text = value ? value->As<std::string>() : nullptr)
    {
        const std::string lower = Core::StringUtils::ToLower(*text);
        if (lower != "true" && lower != "false")
            Refuse(key);
        return lower == "true";
    }
    if (const auto flag = value ? value->As<bool>() : std::nullopt)
        return *flag;
    return GetInteger(key, std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max()) != 0;
}

template<>
Engine::DateTime Fields::Get(std::string_view key) const
{
    const Engine::JsonValue* value = m_data.Find(key);
    if (value && value->IsNull())
        return {};
    const auto* text = value ? value->As<std::string>() : nullptr;
    const std::optional<Engine::DateTime> time = text ? Engine::DateTime::Parse(*text) : std::nullopt;
    if (!time)
        Refuse(key);
    return *time;
}

std::int64_t Fields::GetInteger(std::string_view key, std::int64_t least, std::int64_t most) const
{
    const Engine::JsonValue* value = m_data.Find(key);
    if (value && value->IsNull())
        return 0;
    std::optional<std::int64_t> number;
    if (const auto* text = value ? value->As<std::string>() : nullptr)
        number = Engine::ParseInteger<std::int64_t>(*text);
    else if (const auto flag = value ? value->As<bool>() : std::nullopt)
        number = *flag;
    else if (value)
        number = value->As<std::int64_t>();
    if (!number || *number < least || *number > most)
        Refuse(key);
    return *number;
}

void LogUnreadable(std::string_view failure, const Engine::JsonDictionary& data, const std::exception& error)
{
    Core::Log::Error(LogID::ORVANE, "{0}: {1} Data={2}", failure, error.what(), Helpers::ToLogText(data));
}

} // namespace Orvane
