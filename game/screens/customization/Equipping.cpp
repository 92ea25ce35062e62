#include "game/screens/customization/Equipping.h"

#include "game/customization/AVisualDatabase.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

void Equip(Customization item, RIROAnalytics::EquipFrom from, RIROAnalytics& analytics)
{
    const Customization last{item.m_type, CustomizationUtils::EquippedCustomizationID(item.m_type)};
    if (last != item)
        for (const Customization& changed : {last, item})
            if (const AVisualDefinition* definition = GetDefinition(changed))
                analytics.EquipCustomisation(changed == item, from, definition->Name(), item.m_type);
    CustomizationUtils::EquipCustomization(item);
    if (CustomizationUtils::RemoveUnseenCustomization(item))
        UIRefreshCallbacks::OnCustomizationTabChanged().Raise();
    UIRefreshCallbacks::OnCustomizationChanged().Raise();
}

std::string_view WordFor(CustomizationType type)
{
    switch (type)
    {
    case CustomizationType::Balls:
        return "ball";
    case CustomizationType::Flags:
        return "flag";
    case CustomizationType::Trails:
        return "trail";
    case CustomizationType::GoalVFX:
        return "hole";
    case CustomizationType::Emotes:
        return "emote";
    }
    return "";
}

} // namespace Game
