#pragma once

#include "game/interface/widgets/GainFlows.h"
#include "game/screens/match/standings/LeaderboardUI.h"

namespace Game
{

struct RIROPacket;

class LeaderboardInformationComposite : public UI::AInformationComposite<LeaderboardInformationComposite, Standings>
{
public:
    static void Describe(Engine::TypeBuilder<LeaderboardInformationComposite>& type);
};

class EmoteInformationComposite : public UI::AInformationComposite<EmoteInformationComposite, EmoteDisplayData>
{
public:
    static void Describe(Engine::TypeBuilder<EmoteInformationComposite>& type);
};

// The boards of a screen, of which one shows at a time, with the emotes of their players:
//
//     m_leaderboard->Initialise(Game());
//     // After each step of the match:
//     m_leaderboard->Display(LeaderboardUI::LeaderboardUIType::Running);
class LeaderboardUIControlComponent : public Engine::Component, public IXPOrigin
{
public:
    // Once. The game has to outlive it.
    void Initialise(const ScreenServices& game);

    // Brings the rows up to date, and costs next to nothing when nothing has changed. A type without a board hides all.
    void Display(LeaderboardUI::LeaderboardUIType type);

    // On the board that shows; null when there is none.
    LeaderboardIndexComponent* GetLocalPlayerLeaderboardIndexComponent() const;

    const Engine::Transform* XPStarOrigin() const override;

    static void Describe(Engine::TypeBuilder<LeaderboardUIControlComponent>& type);

private:
    void ShowEmote(const RIROPacket& packet);

    Engine::Ref<LeaderboardInformationComposite> m_informationComposite;
    Engine::Ref<EmoteInformationComposite> m_emojiInformationComposite;
    std::vector<Engine::Ref<LeaderboardUI>> m_leaderboards;

    const ScreenServices* m_game = nullptr;
    std::optional<Standings> m_shown;
};

} // namespace Game
