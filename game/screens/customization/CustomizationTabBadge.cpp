#include "game/screens/customization/CustomizationTabBadge.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<CustomizationTabBadgeComponent> s_type;
} // namespace

void CustomizationTabBadgeComponent::OnEnable()
{
    m_activeBadgeType = SuperButtonBadgeContent::Type::Count;
    m_tabChanged = {UIRefreshCallbacks::OnCustomizationTabChanged(), [this] { Refresh(); }};
}

bool CustomizationTabBadgeComponent::ShouldBadge()
{
    m_count = int(CustomizationUtils::GetUnseenCustomizationForType(m_customizationType).size());
    return m_count > 0;
}

void CustomizationTabBadgeComponent::Describe(Engine::TypeBuilder<CustomizationTabBadgeComponent>& type)
{
    type.Base<ABadgeComponent>();
    type.Fields<&CustomizationTabBadgeComponent::m_customizationType>();
}

} // namespace Game
