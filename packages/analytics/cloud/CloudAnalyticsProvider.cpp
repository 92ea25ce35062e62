#include "packages/analytics/cloud/CloudAnalyticsProvider.h"

#include "engine/text/Utf16.h"
#include "packages/analytics/AnalyticEvent.h"

namespace Telemetry
{

namespace
{

constexpr std::size_t LongestText = 255;

// Long ones in pieces: Receipt0, Receipt1, ...
void AddEventString(Engine::JsonDictionary& values, const std::string& name, const std::string& text)
{
    const std::u16string units = Engine::ToUtf16(text);
    if (units.size() <= LongestText)
    {
        values[name] = text;
        return;
    }
    std::size_t begin = 0;
    for (int piece = 0; begin < units.size(); ++piece)
    {
        std::size_t end = std::min(begin + LongestText, units.size());
        end -= Engine::IsHighSurrogate(units[end - 1]); // No character in two halves.
        values[name + std::to_string(piece)] = Engine::ToUtf8(units.substr(begin, end - begin));
        begin = end;
    }
}

} // namespace

void CloudAnalyticsProvider::Send(const AnalyticEvent& event)
{
    Engine::JsonDictionary values;
    for (const auto& [name, value] : event.Attributes())
    {
        if (const auto number = value.As<double>())
            values[name] = *number;
        else if (const auto truth = value.As<bool>())
            values[name] = Engine::Format("{0}", *truth);
        else if (const auto* text = value.As<std::string>())
            AddEventString(values, name, *text);
    }
    m_sdk.RecordEvent(event.Name(), values);
}

void CloudAnalyticsProvider::MonetisationEvent(const Purchase& purchase)
{
    m_sdk.RecordPurchase(purchase);
}

} // namespace Telemetry
