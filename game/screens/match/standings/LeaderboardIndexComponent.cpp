#include "game/screens/match/standings/LeaderboardIndexComponent.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/RectTransform.h"
#include "game/screens/match/standings/LeaderboardEntryComponents.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LeaderboardIndexComponent> s_type;
} // namespace

void LeaderboardIndexComponent::SetIndex(int index)
{
    m_index = index;
    for (auto* component : GetGameObject().GetComponentsInChildren<LeaderboardEntryComponent>(true))
        component->m_leaderboardIndex = index;
}

void LeaderboardIndexComponent::Show(const Standings& standings)
{
    const bool isTaken = m_index < int(standings.m_entries.size());
    m_populatedEntry->GetGameObject().SetActive(isTaken);
    if (m_emptyEntry)
        m_emptyEntry->SetActive(!isTaken);
    m_player = {};
    if (!isTaken)
        return;
    const Standing& entry = standings.m_entries[std::size_t(m_index)];
    m_player = {entry.m_orvaneId, entry.m_isLocal};
    for (const auto& object : m_forLocal)
        object->SetActive(m_player.m_isLocal);
    for (const auto& object : m_forOthers)
        object->SetActive(!m_player.m_isLocal);
}

void LeaderboardIndexComponent::Show(const EmoteDisplayData& emote)
{
    if (m_player.m_id == emote.m_orvaneId)
        for (const auto& bubble : m_emoji)
            bubble->Populate(emote.m_emote);
}

bool LeaderboardIndexComponent::HasEmote() const
{
    return std::ranges::any_of(m_emoji, [](const auto& bubble) { return bubble->IsShowing(); });
}

void LeaderboardIndexComponent::SetOffset(Engine::Vector2 offset)
{
    m_populatedEntry->SetAnchoredPosition(offset);
}

void LeaderboardIndexComponent::Describe(Engine::TypeBuilder<LeaderboardIndexComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LeaderboardIndexComponent::m_populatedEntry, &LeaderboardIndexComponent::m_emptyEntry,
        &LeaderboardIndexComponent::m_forLocal, &LeaderboardIndexComponent::m_forOthers,
        &LeaderboardIndexComponent::m_emoji, &LeaderboardIndexComponent::m_xpStarOrigin>();
}

} // namespace Game
