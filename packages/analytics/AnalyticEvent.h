#pragma once

#include "engine/json/JsonValue.h"

#include <string>
#include <string_view>

namespace Telemetry
{

// Something that the makers learn of, with its attributes: texts, numbers and booleans in the order in which they were
// added.
//
//     AnalyticEvent event("LevelStart");
//     event.Add("LevelID", level).Add("BotsPlaying", 7);
class AnalyticEvent
{
public:
    // Most events come with what is known of the player besides, see Analytics::Send.
    enum class CommonSegmentation
    {
        No,
        Yes
    };
    explicit AnalyticEvent(std::string name, CommonSegmentation common = CommonSegmentation::Yes)
        : m_name(std::move(name)),
          m_common(common)
    {
    }

    // Adding a name again replaces its value in its place. An empty text is left out, and reported as an error.
    AnalyticEvent& Add(std::string_view name, Engine::JsonValue value);

    const std::string& Name() const { return m_name; }
    const Engine::JsonDictionary& Attributes() const { return m_attributes; }
    bool IncludeCommonSegmentation() const { return m_common == CommonSegmentation::Yes; }

private:
    std::string m_name;
    CommonSegmentation m_common;
    Engine::JsonDictionary m_attributes;
};

} // namespace Telemetry
