#include "game/screens/match/standings/LeaderboardSequences.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<LeaderboardAnimationSequence> s_animation;
const Engine::RegisteredType<TallyNodeSwapAnimSequence> s_swap;
const Engine::RegisteredType<LeaderboardObjectEnabler> s_enabler;
const Engine::RegisteredType<LeaderboardScoreGainedAudioComponent> s_audio;

Engine::Vector2 PlaceOf(const LeaderboardIndexComponent& row)
{
    return static_cast<Engine::RectTransform&>(row.GetTransform()).AnchoredPosition();
}

} // namespace

void LeaderboardAnimationSequence::OnEnable()
{
    m_progressComponents = GetGameObject().GetComponentsInChildren<ILeaderboardProgress>(true);
}

void LeaderboardAnimationSequence::OnAnimationApplied()
{
    for (ILeaderboardProgress* component : m_progressComponents)
        component->SetProgress(m_progress);
}

void LeaderboardAnimationSequence::Describe(Engine::TypeBuilder<LeaderboardAnimationSequence>& type)
{
    type.Base<Engine::Component>();
    type.Field<&LeaderboardAnimationSequence::m_progress>("Progress");
}

// ---- Places --------------------------------------------------------------------------------------------------------

void TallyNodeSwapAnimSequence::Show(const Standings& standings)
{
    m_newPlaces.clear();
    for (const Standing& entry : standings.m_entries)
        m_newPlaces.push_back(entry.m_placeByPoints);
}

void TallyNodeSwapAnimSequence::OnEnable()
{
    m_nodes = GetGameObject().GetComponentsInChildren<LeaderboardIndexComponent>(true);
}

void TallyNodeSwapAnimSequence::OnAnimationApplied()
{
    const float progress = std::clamp(m_progress, 0.0F, 1.0F);
    for (std::size_t i = 0; i < std::min(m_nodes.size(), m_newPlaces.size()); ++i)
    {
        const LeaderboardIndexComponent& newPlace = *m_nodes[std::size_t(m_newPlaces[i])];
        m_nodes[i]->SetOffset(progress * (PlaceOf(newPlace) - PlaceOf(*m_nodes[i])));
        if (auto* placing = m_nodes[i]->GetGameObject().GetComponentInChildren<LeaderboardTallyPlacingComponent>(true))
            placing->SetSorted(progress == 1);
    }
}

void TallyNodeSwapAnimSequence::Describe(Engine::TypeBuilder<TallyNodeSwapAnimSequence>& type)
{
    type.Base<Engine::Component>();
    type.Field<&TallyNodeSwapAnimSequence::m_progress>("Progress");
}

// ---- Objects and sounds ------------------------------------------------------------------------------------------

void LeaderboardObjectEnabler::SetProgress(float progress)
{
    for (const auto& target : m_targets)
        target->SetActive(progress >= m_timeToActivate);
}

void LeaderboardObjectEnabler::Describe(Engine::TypeBuilder<LeaderboardObjectEnabler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardObjectEnabler::m_targets, &LeaderboardObjectEnabler::m_timeToActivate>();
}

void LeaderboardScoreGainedAudioComponent::SetProgress(float progress)
{
    const double now = Engine::Clock::Current().Time();
    if (progress <= 0 || progress >= 1)
    {
        if (std::exchange(m_nextTick, std::nullopt))
            m_endClip.PlayOneShot();
    }
    else if (now >= m_nextTick.value_or(now))
    {
        m_audio.PlayOneShot();
        m_nextTick = now + double(m_interval);
    }
}

void LeaderboardScoreGainedAudioComponent::Describe(Engine::TypeBuilder<LeaderboardScoreGainedAudioComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LeaderboardScoreGainedAudioComponent::m_audio, &LeaderboardScoreGainedAudioComponent::m_endClip,
        &LeaderboardScoreGainedAudioComponent::m_interval>();
}

} // namespace Game
