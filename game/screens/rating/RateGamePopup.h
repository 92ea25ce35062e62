#pragma once

#include "game/interface/RIROPopup.h"
#include "game/liveservices/RIROAnalytics.h"

namespace Game
{

// Asks whether the player likes the game. Those who do are led to the store, the others to the makers.
class RateGamePopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // For buttons.
    void OnThumbsUpPressed();
    void OnThumbsDownPressed();
    void OnRateGame();
    void OnFeedbackPressed();
    void OnSkipPressed();

    static void Describe(Engine::TypeBuilder<RateGamePopup>& type);

private:
    void Show(const Engine::Ref<Engine::GameObject>& panel);
    void Report(std::string_view impression, RIROAnalytics::CountType type) const;
    // What they have pressed leads out of the game.
    void Leave(std::string_view impression, std::string link);

    Engine::Ref<Engine::GameObject> m_defaultPanel;
    Engine::Ref<Engine::GameObject> m_thumbsUpPanel;
    Engine::Ref<Engine::GameObject> m_thumbsDownPanel;
    std::string_view m_currentScreen; // For reports.
};

} // namespace Game
