#pragma once

#include "game/screens/match/ToyUIPart.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Cheers when the player's ball is in: with the place, as long as the level goes on.
class GoalBanner : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<GoalBanner>& type);

private:
    int Place() const;

    Engine::Ref<UI::LocaliseSmartText> m_placeText;
    int m_shownPlace = 0;
};

} // namespace Game
