#pragma once

#include "engine/text/EnumNames.h"

#include <string>

namespace Telemetry
{

// What a player has made of a call to action.
enum class CountType
{
    Impression, // They have seen it.
    Click,
    Conversion, // They have followed it.
    Skip,
    Nofill // There was nothing to show.
};
constexpr auto EnumNames(CountType)
{
    return Engine::NamesBetween<CountType::Impression, CountType::Nofill>();
}

enum class CTACategory
{
    IVI,
    IAP,
    RateGame,
    EnableNotifications,
    FeatureConsumption,
    CurrencyConsumption,
    VisitCurrencyStore,
    VisitContentStore,
    Social,
    Ads,
    Brand,
    Tapjoy,
    Notification,
    Popup
};
constexpr auto EnumNames(CTACategory)
{
    return Engine::NamesBetween<CTACategory::IVI, CTACategory::Popup>();
}

enum class FlowPlacement
{
    PreGame,
    InGame,
    PostGame,
    Menus
};
constexpr auto EnumNames(FlowPlacement)
{
    return Engine::NamesBetween<FlowPlacement::PreGame, FlowPlacement::Menus>();
}

struct CallToAction
{
    std::string m_name;
    CTACategory m_category;
    std::string m_subcategory;
    FlowPlacement m_flowPlacement;
    std::string m_recentScreen;
    std::string m_recentGameMode;
};

} // namespace Telemetry
