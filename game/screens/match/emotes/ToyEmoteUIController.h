#pragma once

#include "game/screens/match/emotes/EmoteUI.h"
#include "packages/ui/button/SuperButton.h"

namespace Game
{

struct ScreenServices;

// A button that sends an emote.
class EmoteButtonUI : public Engine::Component
{
public:
    void Populate(const EmoteDefinition& emote, std::function<void(const EmoteDefinition&)> pressed);

    // For buttons.
    void OnButtonPressed() { m_pressed(*m_definition); }

    static void Describe(Engine::TypeBuilder<EmoteButtonUI>& type);

private:
    Engine::Ref<EmoteView> m_view;
    const EmoteDefinition* m_definition = nullptr;
    std::function<void(const EmoteDefinition&)> m_pressed;
};

// Lets the player pick an emote for the room, from pages of buttons. The page is remembered. Any screen can place it.
class ToyEmoteUIController : public Engine::Component
{
public:
    void OnWake() override;

    // For buttons. The last page is before the first.
    void NextPage() { TurnPage(1); }
    void PreviousPage() { TurnPage(-1); }

    static void Describe(Engine::TypeBuilder<ToyEmoteUIController>& type);

private:
    void PreparePips() const;
    void TurnPage(int pages);
    void ShowPage();
    void EmotePressed(const EmoteDefinition& emote) const;

    Engine::Ref<Engine::GameObject> m_buttonContainer;
    Engine::Ref<Engine::Transform> m_selectedPip;     // Among the others,
    Engine::Ref<Engine::GameObject> m_nonSelectedPip; // of which there are as many as pages need.
    Engine::Ref<UI::SuperButton> m_previousButton;
    Engine::Ref<UI::SuperButton> m_nextButton;

    const ScreenServices* m_game = nullptr;
    std::vector<EmoteButtonUI*> m_currentEmojis;
    int m_currentPage = 0;
    int m_maxPages = 1;
};

} // namespace Game
