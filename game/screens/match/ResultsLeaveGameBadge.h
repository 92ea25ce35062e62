#pragma once

#include "game/interface/widgets/Badges.h"

namespace Game
{

// On the way out of a match: there is a chest in the menu to open, or to begin with.
class ResultsLeaveGameBadgeComponent : public ABadgeComponent
{
public:
    void OnStart() override;
    static void Describe(Engine::TypeBuilder<ResultsLeaveGameBadgeComponent>& type) { type.Base<ABadgeComponent>(); }

protected:
    bool ShouldBadge() override;
};

} // namespace Game
