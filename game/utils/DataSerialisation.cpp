#include "game/utils/DataSerialisation.h"

#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"

namespace Game
{

namespace
{
constexpr Engine::DateTime LAST_MOMENT(3'155'378'975'999'999'999); // Of the year 9999.
} // namespace

void DataSerialisation::ProcessValue(std::string_view key, Engine::DateTime& value)
{
    std::int64_t ticks = value.Ticks();
    ProcessValue(key, ticks);
    if (m_exported)
        return;
    value = Engine::DateTime(ticks);
    if (value < Engine::DateTime() || value > LAST_MOMENT)
        throw std::out_of_range("There is no such moment under " + std::string(key));
}

std::optional<Engine::JsonDictionary> DataSerialisation::Deserialise(std::string_view json)
{
    Engine::JsonValue value = Parse(json);
    auto* data = value.As<Engine::JsonDictionary>();
    return data ? std::optional(std::move(*data)) : std::nullopt;
}

Engine::JsonValue DataSerialisation::Parse(std::string_view json)
{
    try
    {
        return Engine::JSON::Deserialise(json);
    }
    catch (const Engine::FormatError&)
    {
        return {};
    }
}

std::string DataSerialisation::ToJSON(const Engine::JsonValue& value)
{
    return Engine::JSON::Serialise(value);
}

std::string_view DataSerialisation::Trim(std::string_view text)
{
    constexpr std::string_view Blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    return text.substr(0, text.find_last_not_of(Blanks) + 1);
}

void DataSerialisation::ReportUnknown(const Engine::JsonValue& item)
{
    Engine::Console::Current().Error(Engine::Format("Unknown type: {0}", item.Kind()));
}

} // namespace Game
