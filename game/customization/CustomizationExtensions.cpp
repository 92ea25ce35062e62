#include "game/customization/CustomizationExtensions.h"

#include "game/customization/VisualDataManager.h"
#include "packages/core/text/StringUtils.h"

namespace Game
{

bool HasCustomization(const PrizeInstance& prize)
{
    const bool mayBeItem = prize.m_type == PrizeType::Customisation || prize.m_type == PrizeType::Duplicate ||
                           prize.m_type == PrizeType::SoftCurrency;
    return mayBeItem && prize.m_data != PrizeInstance::NONE && prize.m_secondaryData != PrizeInstance::NONE;
}

Customization GetCustomization(const PrizeInstance& prize)
{
    return {CustomizationType(prize.m_data), prize.m_secondaryData};
}

Customization GetCustomization(const AVisualDefinition& definition)
{
    return {definition.m_type, definition.m_id};
}

const AVisualDefinition* GetDefinition(Customization customization)
{
    return VisualDataManager::Instance()->GetCustomisationDatabase(customization.m_type).GetFromID(customization.m_id);
}

std::string GetNameKey(const AVisualDefinition& definition)
{
    std::string key = "custom.name_" + Core::StringUtils::ToLower(definition.Name());
    std::ranges::replace(key, ' ', '_');
    return key;
}

} // namespace Game
