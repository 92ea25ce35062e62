#pragma once

#include "game/screens/match/standings/LeaderboardEntryComponents.h"
#include "game/screens/match/standings/LeaderboardIndexComponent.h"
#include "packages/audio/AudioEventGuid.h"

// What brings boards to life. An animation beside them drives their field "Progress", and begins anew whenever the
// board appears.
namespace Game
{

// Hands its progress to all that follows it below.
class LeaderboardAnimationSequence : public Engine::Component
{
public:
    void OnEnable() override;
    void OnAnimationApplied() override;
    static void Describe(Engine::TypeBuilder<LeaderboardAnimationSequence>& type);

private:
    float m_progress = 0;
    std::vector<ILeaderboardProgress*> m_progressComponents;
};

// Moves the players from the places that they had before the level to those that they have now.
class TallyNodeSwapAnimSequence : public Engine::Component, public UI::IInformationView<Standings>
{
public:
    void Show(const Standings& standings) override;
    void OnEnable() override;
    void OnAnimationApplied() override;
    static void Describe(Engine::TypeBuilder<TallyNodeSwapAnimSequence>& type);

private:
    float m_progress = 0;
    std::vector<LeaderboardIndexComponent*> m_nodes;
    std::vector<int> m_newPlaces; // By row.
};

// Switches objects on when it is time.
class LeaderboardObjectEnabler : public Engine::Component, public ILeaderboardProgress
{
public:
    void SetProgress(float progress) override;
    static void Describe(Engine::TypeBuilder<LeaderboardObjectEnabler>& type);

private:
    std::vector<Engine::Ref<Engine::GameObject>> m_targets;
    float m_timeToActivate = 1;
};

// Ticks while points are counted, between a progress of 0 and 1, and ends with a sound of its own.
class LeaderboardScoreGainedAudioComponent : public Engine::Component, public ILeaderboardProgress
{
public:
    void SetProgress(float progress) override;
    static void Describe(Engine::TypeBuilder<LeaderboardScoreGainedAudioComponent>& type);

private:
    Sounds::AudioEventGuid m_audio;
    Sounds::AudioEventGuid m_endClip;
    float m_interval = 0.5F; // In seconds.

    std::optional<double> m_nextTick; // While it is counting.
};

} // namespace Game
