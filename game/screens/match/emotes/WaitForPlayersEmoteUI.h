#pragma once

#include "game/screens/match/emotes/EmoteUI.h"
#include "packages/ui/composites/AInformationComposite.h"

namespace Game
{

class LeaderboardIndexComponent;

// Who of the waiting players says something, and what: the players in a row, the latest last. Each is there for as long
// as their emotes.
class WaitForPlayersEmoteUI : public Engine::Component, public UI::IInformationView<EmoteDisplayData>
{
public:
    void Show(const EmoteDisplayData& emote) override;

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<WaitForPlayersEmoteUI>& type);

private:
    LeaderboardIndexComponent& FindEntry(int index);

    Engine::Ref<LeaderboardIndexComponent> m_template;
    std::vector<LeaderboardIndexComponent*> m_entries; // Those that are hidden serve again.
};

} // namespace Game
