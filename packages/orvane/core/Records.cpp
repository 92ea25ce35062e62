#include "packages/orvane/core/Records.h"

#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "engine/text/ParseInteger.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/core/Helpers.h"
#include "packages/orvane/core/LogID.h"

namespace Orvane
{

using Engine::JsonValue;

template<>
std::string ConvertTo(const JsonValue& value)
{
    if (const auto* text = value.As<std::string>())
        return *text;
    return value.Visit(
        []<class T>(const T& content) -> std::string
        {
            if constexpr (std::is_arithmetic_v<T>)
                return Engine::Format("{0}", content);
            else if constexpr (std::is_null_pointer_v<T>)
                return {};
            else
                throw std::invalid_argument("There is no text.");
        });
}

template<>
bool ConvertTo(const JsonValue& value)
{
    const auto* text = value.As<std::string>();
    if (!text)
        return ConvertTo<std::int64_t>(value) != 0;
    const std::string flag = Core::StringUtils::ToLower(*text);
    if (flag != "true" && flag != "false")
        throw std::invalid_argument("\"" + *text + "\" is neither true nor false.");
    return flag == "true";
}

template<>
Engine::DateTime ConvertTo(const JsonValue& value)
{
    if (value.IsNull())
        return {};
    const auto* text = value.As<std::string>();
    const auto time = text ? Engine::DateTime::Parse(*text) : std::nullopt;
    if (!time)
        throw std::invalid_argument("There is no date and time.");
    return *time;
}

template<>
std::int64_t ConvertTo(const JsonValue& value)
{
    if (value.IsNull())
        return 0;
    if (const auto flag = value.As<bool>())
        return *flag;
    const auto* text = value.As<std::string>();
    const auto number = text ? Engine::ParseInteger<std::int64_t>(*text) : value.As<std::int64_t>();
    if (!number)
        throw std::invalid_argument("There is no whole number.");
    return *number;
}

template<>
std::int32_t ConvertTo(const JsonValue& value)
{
    const auto number = ConvertTo<std::int64_t>(value);
    if (!std::in_range<std::int32_t>(number))
        throw std::invalid_argument(std::to_string(number) + " is too large.");
    return std::int32_t(number);
}

namespace
{

Engine::DateTime ParseTime(Engine::Archive& archive, std::string_view text)
{
    const auto time = Engine::DateTime::Parse(text);
    if (!text.empty() && !time)
        archive.Fail("there is no date and time");
    return time.value_or(Engine::DateTime());
}

} // namespace

void VisitOptional(Engine::Archive& archive, std::string_view name, std::optional<Engine::DateTime>& value)
{
    std::string text;
    if (archive.Field(name, text))
        value = ParseTime(archive, text);
}

void RequireTime(Engine::Archive& archive, std::string_view name, Engine::DateTime& value)
{
    std::string text;
    archive.Require(name, text);
    value = ParseTime(archive, text);
}

void LogUnreadable(std::string_view failure, const Engine::JsonDictionary& data, const std::exception& error)
{
    Core::Log::Error(LogID::ORVANE, "{0} Data={1} {2}", failure, Helpers::ToLogText(data), error.what());
}

} // namespace Orvane
