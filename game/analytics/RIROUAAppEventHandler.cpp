#include "game/analytics/RIROUAAppEventHandler.h"

#include "packages/analytics/AnalyticEvent.h"

namespace Game
{

namespace
{

// Ended levels, ever.
constexpr int Milestones[] = {10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 150, 200};

std::vector<std::string> DescribeLevelEnd(int levelEnds)
{
    std::vector<std::string> names{"game_completed"};
    if (std::ranges::count(Milestones, levelEnds) > 0)
        names.push_back("game_completed_" + std::to_string(levelEnds));
    return names;
}

} // namespace

std::vector<std::string> ProcessAppEvent(const Telemetry::AnalyticEvent& event)
{
    const std::string& name = event.Name();
    const Engine::JsonDictionary& attributes = event.Attributes();
    if (name == "UserInfo")
        return {"app_opening"};
    if (name == "LevelEnd")
        return DescribeLevelEnd(attributes.Get<int>("ov:LevelEnds"));
    if (name == "CTAEvent" && attributes.Get<std::string>("CTA_Category") == "IVI" &&
        attributes.Get<std::string>("CountType") == "Conversion")
        return {"ivicompleted"};
    if (name == "funnel.nuf" && attributes.Find("Completed"))
        return {"nufcompleted"};
    if (const auto level = attributes.Find<int>("Level"); level && name == "Level Up")
        return {"level_" + std::to_string(*level)};
    return {};
}

} // namespace Game
