#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/match/guidance/TutorialContext.h"

namespace Game
{

// Explains the game, a page more with each tap. After the last one new players go on to their next guided match, and
// others back to where they came from.
class TutorialPopup : public RIROPopup
{
public:
    using IContext = ITutorialContext;

    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // For buttons.
    void OnTap();

    static void Describe(Engine::TypeBuilder<TutorialPopup>& type);

private:
    void UpdateImages();
    void ContinueToMatch();

    std::vector<Engine::Ref<Engine::GameObject>> m_containers; // The pages.
    std::size_t m_index = 0;                                   // Of the last one that shows.
    bool m_fromMenu = false;
};

} // namespace Game
