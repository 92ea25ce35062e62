#include "game/screens/match/emotes/WaitForPlayersEmoteUI.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "game/interface/RIROPopup.h"
#include "game/screens/match/standings/LeaderboardUIControlComponent.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<WaitForPlayersEmoteUI> s_type;
} // namespace

void WaitForPlayersEmoteUI::Show(const EmoteDisplayData& emote)
{
    const Standings standings = Standings::Of(RIROPopup::Of(*this).Game());
    const auto player = std::ranges::find(standings.m_entries, emote.m_orvaneId, &Standing::m_orvaneId);
    if (player == standings.m_entries.end())
        return;
    LeaderboardIndexComponent& entry = FindEntry(int(player - standings.m_entries.begin()));
    entry.GetComponent<LeaderboardInformationComposite>()->Show(standings);
    entry.Show(emote);
}

// The one that the player has, or else one that nobody has.
LeaderboardIndexComponent& WaitForPlayersEmoteUI::FindEntry(int index)
{
    const auto isTheirs = [index](const LeaderboardIndexComponent* entry)
    { return entry->GetGameObject().ActiveSelf() && entry->Index() == index; };
    const auto isFree = [](const LeaderboardIndexComponent* entry) { return !entry->GetGameObject().ActiveSelf(); };
    if (const auto theirs = std::ranges::find_if(m_entries, isTheirs); theirs != m_entries.end())
        return **theirs;
    auto free = std::ranges::find_if(m_entries, isFree);
    if (free == m_entries.end())
        free = m_entries.insert(free, &Engine::Instantiate(*m_template, &GetTransform()));
    LeaderboardIndexComponent& entry = **free;
    entry.SetIndex(index);
    entry.GetTransform().SetSiblingIndex(GetTransform().Children().size() - 1);
    entry.GetGameObject().SetActive(true);
    return entry;
}

void WaitForPlayersEmoteUI::OnUpdate()
{
    for (const LeaderboardIndexComponent* entry : m_entries)
        if (!entry->HasEmote())
            entry->GetGameObject().SetActive(false);
}

void WaitForPlayersEmoteUI::Describe(Engine::TypeBuilder<WaitForPlayersEmoteUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&WaitForPlayersEmoteUI::m_template>();
}

} // namespace Game
