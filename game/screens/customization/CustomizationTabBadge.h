#pragma once

#include "game/interface/widgets/Badges.h"
#include "game/profile/Customization.h"

namespace Game
{

// Counts on a tab of the wardrobe the items that the player hasn't looked at.
class CustomizationTabBadgeComponent : public ABadgeComponent
{
public:
    void OnEnable() override;
    void OnDisable() override { m_tabChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<CustomizationTabBadgeComponent>& type);

protected:
    bool ShouldBadge() override;

private:
    CustomizationType m_customizationType = CustomizationType::Balls;
    Engine::Subscription<> m_tabChanged;
};

} // namespace Game
