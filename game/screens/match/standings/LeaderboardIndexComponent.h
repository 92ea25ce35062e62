#pragma once

#include "game/screens/match/emotes/EmoteUI.h"
#include "game/screens/match/standings/Standings.h"
#include "packages/ui/composites/AInformationComposite.h"

namespace Game
{

// A row of a board: the player at one place, or that nobody is there yet. What it shows of them are the components on
// its object and below.
class LeaderboardIndexComponent : public Engine::Component,
                                  public UI::IInformationView<Standings>,
                                  public UI::IInformationView<EmoteDisplayData>
{
public:
    int Index() const { return m_index; }
    void SetIndex(int index);

    bool IsLocal() const { return m_player.m_isLocal; }
    // Where stars for the player's experience begin to fly.
    Engine::Transform& XPStarOrigin() const { return *m_xpStarOrigin; }

    void Show(const Standings& standings) override;
    void Show(const EmoteDisplayData& emote) override;
    // The player says something, or is about to.
    bool HasEmote() const;

    // While rows change places: by how much the player is away from the row.
    void SetOffset(Engine::Vector2 offset);

    static void Describe(Engine::TypeBuilder<LeaderboardIndexComponent>& type);

private:
    struct Player
    {
        PlayerId m_id;
        bool m_isLocal = false;
    };

    Engine::Ref<Engine::RectTransform> m_populatedEntry; // With everything about the player.
    Engine::Ref<Engine::GameObject> m_emptyEntry;
    std::vector<Engine::Ref<Engine::GameObject>> m_forLocal;  // Shown for the local player only,
    std::vector<Engine::Ref<Engine::GameObject>> m_forOthers; // and for everybody else.
    std::vector<Engine::Ref<EmoteUI>> m_emoji;
    Engine::Ref<Engine::Transform> m_xpStarOrigin;

    int m_index = 0;
    Player m_player;
};

} // namespace Game
