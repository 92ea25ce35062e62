#pragma once

#include "game/screens/match/ToyUIPart.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Which round is being played, and of how many. The final one has its own title.
class RoundCounterUI : public ToyUIPart
{
public:
    void SimulationUpdated() override;
    static void Describe(Engine::TypeBuilder<RoundCounterUI>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_roundText;
    int m_shownRound = 0;
};

} // namespace Game
