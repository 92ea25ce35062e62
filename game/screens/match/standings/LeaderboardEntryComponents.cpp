#include "game/screens/match/standings/LeaderboardEntryComponents.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<LeaderboardNameComponent> s_name;
const Engine::RegisteredType<LeaderboardPlacingComponent> s_placing;
const Engine::RegisteredType<LeaderboardTallyPlacingComponent> s_tallyPlacing;
const Engine::RegisteredType<LeaderboardScoreGainedComponent> s_scoreGained;
const Engine::RegisteredType<LeaderboardScoreTotalComponent> s_scoreTotal;
const Engine::RegisteredType<LeaderboardPlayerColourComponent> s_colour;
const Engine::RegisteredType<LeaderboardPlayerFlagComponent> s_flag;
const Engine::RegisteredType<LeaderboardLevelComponent> s_level;
const Engine::RegisteredType<LeaderboardGoalTimeComponent> s_goalTime;
const Engine::RegisteredType<LeaderboardCrownComponent> s_crown;
const Engine::RegisteredType<LeaderboardZoomInComponent> s_zoomIn;

} // namespace

void LeaderboardEntryComponent::Show(const Standings& standings)
{
    if (m_leaderboardIndex < int(standings.m_entries.size()))
        ShowEntry(standings.m_entries[std::size_t(m_leaderboardIndex)], standings);
}

// ---- Who it is -----------------------------------------------------------------------------------------------------

void LeaderboardNameComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    m_text->SetText(UI::SmartTextParser::Escape(entry.m_name));
}

void LeaderboardNameComponent::Describe(Engine::TypeBuilder<LeaderboardNameComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardNameComponent::m_text>();
}

void LeaderboardIconComponent::ShowIcon(Engine::Sprite* icon, const Engine::Colour& colour)
{
    m_frontImage->SetSprite(icon);
    m_frontImage->SetColour(colour);
    m_frontImage->GetGameObject().SetActive(icon);
    if (!m_frontFallbackObject)
        return;
    m_frontFallbackObject->SetColour(colour);
    m_frontFallbackObject->GetGameObject().SetActive(!icon);
}

void LeaderboardIconComponent::Describe(Engine::TypeBuilder<LeaderboardIconComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardIconComponent::m_frontImage, &LeaderboardIconComponent::m_frontFallbackObject>();
}

void LeaderboardPlayerColourComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    ShowIcon(entry.m_ball, entry.m_ballColour);
    if (m_plainStripes)
        m_plainStripes->SetActive(entry.m_ballColour != Engine::Colour());
}

void LeaderboardPlayerColourComponent::Describe(Engine::TypeBuilder<LeaderboardPlayerColourComponent>& type)
{
    type.Base<LeaderboardIconComponent>();
    type.Fields<&LeaderboardPlayerColourComponent::m_plainStripes>();
}

void LeaderboardPlayerFlagComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    ShowIcon(entry.m_flag, Engine::Colour());
}

void LeaderboardPlayerFlagComponent::Describe(Engine::TypeBuilder<LeaderboardPlayerFlagComponent>& type)
{
    type.Base<LeaderboardIconComponent>();
}

void LeaderboardLevelComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    m_levelShield->UpdateShield(entry.m_level);
}

void LeaderboardLevelComponent::Describe(Engine::TypeBuilder<LeaderboardLevelComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardLevelComponent::m_levelShield>();
}

// ---- How they do ---------------------------------------------------------------------------------------------------

void LeaderboardPlacingComponent::UpdateUI(int placement, bool hasMedal)
{
    if (!m_text)
        return Core::Log::Error(LogID::LEADERBOARD, "Could not determine placing -- no SmartText assigned.");
    m_text->SetText(placement < 0 ? "--" : std::to_string(placement + 1));
    for (std::size_t i = 0; i < m_medals.size(); ++i)
        m_medals[i]->SetActive(hasMedal && int(i) == placement);
}

void LeaderboardPlacingComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    UpdateUI(entry.m_goalTimeMS ? m_leaderboardIndex : -1);
}

void LeaderboardPlacingComponent::Describe(Engine::TypeBuilder<LeaderboardPlacingComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardPlacingComponent::m_text, &LeaderboardPlacingComponent::m_medals>();
}

void LeaderboardTallyPlacingComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    m_placeByPoints = entry.m_placeByPoints;
    m_hasPoints = entry.m_currentPoints > 0;
    m_isInGoal = entry.m_goalTimeMS.has_value();
    ShowPlace();
}

void LeaderboardTallyPlacingComponent::SetSorted(bool isSorted)
{
    m_isSorted = isSorted;
    ShowPlace();
}

void LeaderboardTallyPlacingComponent::ShowPlace()
{
    if (m_isSorted)
        UpdateUI(m_placeByPoints, m_hasPoints);
    else
        UpdateUI(m_leaderboardIndex, m_isInGoal);
}

void LeaderboardTallyPlacingComponent::Describe(Engine::TypeBuilder<LeaderboardTallyPlacingComponent>& type)
{
    type.Base<LeaderboardPlacingComponent>();
    type.Fields<&LeaderboardTallyPlacingComponent::m_isSorted>();
}

void LeaderboardGoalTimeComponent::ShowEntry(const Standing& entry, const Standings& standings)
{
    if (!m_text)
        return Core::Log::Error(LogID::LEADERBOARD, "Could not determine goal timing -- no SmartText assigned.");
    const bool isDifference = m_style != DisplayStyle::RawTime && m_leaderboardIndex > 0;
    const int reference = m_style == DisplayStyle::DeltaToNext ? m_leaderboardIndex - 1 : 0;
    const std::optional<std::int64_t> start =
        isDifference ? standings.m_entries[std::size_t(reference)].m_goalTimeMS : 0;
    if (entry.m_goalTimeMS && start)
        m_text->SetText(
            isDifference ? "toy.goal_time_behind" : "toy.goal_time", {double(*entry.m_goalTimeMS - *start) / 1000});
    else
        m_text->SetText("", {});
}

void LeaderboardGoalTimeComponent::Describe(Engine::TypeBuilder<LeaderboardGoalTimeComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardGoalTimeComponent::m_style, &LeaderboardGoalTimeComponent::m_text>();
}

void LeaderboardCrownComponent::ShowEntry(const Standing& entry, const Standings& /*standings*/)
{
    if (!m_crownObject)
        return Core::Log::Error(LogID::LEADERBOARD, "Could not Animate crown object -- reference is missing.");
    const bool isSamePlayer = std::exchange(m_player, entry.m_orvaneId) == entry.m_orvaneId;
    if (std::exchange(m_isShown, entry.m_hasCrown) == entry.m_hasCrown && isSamePlayer)
        return;
    m_tween.Kill();
    Engine::Transform& crown = m_crownObject->GetTransform();
    const Engine::Vector3 scale = entry.m_hasCrown ? Engine::Vector3::One : Engine::Vector3();
    if (!isSamePlayer || !IsActiveAndEnabled())
        return crown.SetLocalScale(scale);
    Core::Log::Info(LogID::LEADERBOARD, "Animating Crown: hide = {0}", !entry.m_hasCrown);
    m_tween = Engine::ScaleTo(crown, scale, m_tweenTime)
                  .SetEase(entry.m_hasCrown ? Engine::Ease::OutBounce : Engine::Ease::OutQuint);
}

void LeaderboardCrownComponent::Describe(Engine::TypeBuilder<LeaderboardCrownComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardCrownComponent::m_crownObject, &LeaderboardCrownComponent::m_tweenTime>();
}

// ---- Points --------------------------------------------------------------------------------------------------------

void LeaderboardScoreComponent::Count(int start, int end, bool isVisible)
{
    m_start = start;
    m_end = end;
    m_isVisible = isVisible;
    ShowScore();
}

void LeaderboardScoreComponent::SetProgress(float progress)
{
    m_progress = std::clamp(progress, 0.0F, 1.0F);
    ShowScore();
}

void LeaderboardScoreComponent::ShowScore()
{
    m_text->SetText(m_isVisible ? ToText(m_start + int(float(m_end - m_start) * m_progress)) : "");
}

void LeaderboardScoreComponent::Describe(Engine::TypeBuilder<LeaderboardScoreComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardScoreComponent::m_text>();
}

void LeaderboardScoreGainedComponent::ShowEntry(const Standing& entry, const Standings& standings)
{
    Count(entry.m_pointsEarned, 0, standings.m_scoreIsVisible);
}

void LeaderboardScoreGainedComponent::SetProgress(float progress)
{
    LeaderboardScoreComponent::SetProgress(progress);
    const Engine::Vector2 flown = std::clamp(progress, 0.0F, 1.0F) * m_flight;
    auto& place = static_cast<Engine::RectTransform&>(GetTransform());
    place.SetAnchoredPosition(place.AnchoredPosition() + flown - std::exchange(m_flown, flown));
}

void LeaderboardScoreGainedComponent::Describe(Engine::TypeBuilder<LeaderboardScoreGainedComponent>& type)
{
    type.Base<LeaderboardScoreComponent>();
    type.Fields<&LeaderboardScoreGainedComponent::m_flight>();
}

void LeaderboardScoreTotalComponent::ShowEntry(const Standing& entry, const Standings& standings)
{
    Count(entry.m_currentPoints - entry.m_pointsEarned, entry.m_currentPoints, standings.m_scoreIsVisible);
}

void LeaderboardScoreTotalComponent::Describe(Engine::TypeBuilder<LeaderboardScoreTotalComponent>& type)
{
    type.Base<LeaderboardScoreComponent>();
}

// ---- Coming in -----------------------------------------------------------------------------------------------------

void LeaderboardZoomInComponent::ShowEntry(const Standing& /*entry*/, const Standings& standings)
{
    const int count = int(standings.m_entries.size());
    const int turn = m_firstToLast ? m_leaderboardIndex : count - 1 - m_leaderboardIndex;
    m_startTime = std::max(float(turn) / float(count) - m_overlapTime, 0.0F);
    m_endTime = std::min(float(turn + 1) / float(count) + m_overlapTime, 1.0F);
}

void LeaderboardZoomInComponent::SetProgress(float progress)
{
    const float time = std::clamp(((progress + 1) / 2 - m_startTime) / (m_endTime - m_startTime), 0.0F, 1.0F);
    const float scale = Engine::Evaluate(Engine::Ease::OutBack, time);
    m_target->SetLocalScale({scale, scale, scale});
}

void LeaderboardZoomInComponent::Describe(Engine::TypeBuilder<LeaderboardZoomInComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LeaderboardZoomInComponent::m_target, &LeaderboardZoomInComponent::m_firstToLast,
        &LeaderboardZoomInComponent::m_overlapTime>();
}

} // namespace Game
