#pragma once

#include "game/interface/widgets/Badges.h"

namespace Game
{

// On the title frame's tabs, whose frame refreshes them. Where the player is already, there is no need for one.

// There are items that the player hasn't looked at.
class CustomizationButtonBadgeComponent : public ABadgeComponent
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationButtonBadgeComponent>& type) { type.Base<ABadgeComponent>(); }

protected:
    bool ShouldBadge() override;
};

// The coins have come to suffice for a chest, or the free one is ready.
class StoreBadgeComponent : public ABadgeComponent
{
public:
    static void Describe(Engine::TypeBuilder<StoreBadgeComponent>& type) { type.Base<ABadgeComponent>(); }

protected:
    bool ShouldBadge() override;
};

// The inbox lies behind the settings.
class MainMenuSettingsBadgeComponent : public InboxButtonBadgeComponent
{
public:
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<MainMenuSettingsBadgeComponent>& type)
    {
        type.Base<InboxButtonBadgeComponent>();
    }
};

} // namespace Game
