#pragma once

#include "game/match/Ball.h"
#include "game/match/EffectEvents.h"
#include "game/match/MatchContent.h"
#include "game/utils/LocalPlayer.h"
#include "packages/rollback/RollbackTime.h"
#include "packages/rollback/SimulationEventHandler.h"

namespace Game
{

// A match as it stands in one moment: its state, its balls, and the level that they are in. It can be saved and put
// back at any time between two sub-frames, which tells nobody and changes nothing else.
class Match
{
public:
    static constexpr int FrameLength = 100; // Milliseconds, with all its sub-frames.

    Match(const MatchContent& content, const IGameModeRules& rules, int maxPlayerSlots, Rollback::Substeps substeps);
    Match(const Match&) = delete;
    Match& operator=(const Match&) = delete;

    const MatchContent& Content() const { return m_content; }
    const IGameModeRules& Rules() const { return m_rules; }
    const GameModeTimingsSettings& Timings() const { return m_rules.GetTimingSettings(m_state); }
    int MaxPlayerSlots() const { return int(m_balls.size()); }
    bool IsLastLevel() const;
    bool IsOver() const { return m_state.m_phase == GamePhase::Results && IsLastLevel(); }

    // All that is saved is new: the balls and their bodies, too.
    void Begin(GameState state);

    GameState& State() { return m_state; }
    const GameState& State() const { return m_state; }
    std::span<Ball> Balls() { return m_balls; }
    std::span<const Ball> Balls() const { return m_balls; }
    Engine::PhysicsWorld& World() { return m_world; }

    // The one that the state names. All balls have to be out of sight when that changes.
    const Level& CurrentLevel() const { return *m_level; }
    void ChangeLevel();
    // For an empty one. Then the content may be loaded anew.
    void LeaveLevel() { UseLevel(nullptr); }
    LevelObject ObjectAt(int collider) const; // Ground for another ball.

    // From which of the level's starts a slot's ball begins. Some are better: each has others from level to level.
    std::size_t StartOf(int slot) const;
    const Engine::Vector3& StartPosition(int slot) const { return m_level->m_startPositions[StartOf(slot)]; }

    // The one being simulated, or the last one.
    SubFrame CurrentSubFrame() const { return m_subFrame; }
    void BeginSubFrame(SubFrame subFrame) { m_subFrame = subFrame; }

    // Moves the balls by one sub-frame.
    void Step();

    // Where a ball can come into sight to be played, without pushing others away: there, close by, or else at a start.
    // None while all is taken.
    std::optional<Engine::Vector3> FindFreePlace(const Engine::Vector3& wished) const;

    // Balls may still roll while the results show, but nothing that happens to them counts.
    bool IsLevelOver(SubFrame moment) const
    {
        return m_state.m_phase == GamePhase::Results && moment > m_state.m_currentPhaseStartFrame;
    }

    // The finishing place, from 1. For a ball that has sunk.
    int GetBallSunkPosition(const Ball& ball) const;

    // Gives the points of the place in which the player finished.
    void AwardGoal(PlayerState& player, const Ball& ball);

    // Changes places with whoever is there, people and bots alike. Their balls go with them.
    void ChangePlayerSlot(PlayerId player, int slot);

    void Save(ByteWriter& writer) const;
    void Load(ByteReader& reader);

    const Rollback::RollbackTime& Time() const { return m_time; }
    SubFrame SecondsToSubFrames(double seconds) const { return m_time.SecondsToSubFrameNumber(seconds); }

    template<class T>
    void QueueEvent(const T& event) const
    {
        if (m_eventHandler)
            m_eventHandler->QueueEvent(event);
    }

    // Of this device, and no part of the match.
    Rollback::SimulationEventHandler* m_eventHandler = nullptr;
    const LocalPlayer* m_localPlayer = nullptr;
    PlayerId LocalPlayerId() const { return m_localPlayer ? m_localPlayer->Id() : NoPlayer; }
    bool IsLocal(const Ball& ball) const
    {
        return ball.IsInPlay() && ball.m_orvaneId == LocalPlayerId() && !ball.m_isBot;
    }

private:
    void OnPhysicsEvent(const Engine::PhysicsEvent& event);
    void UseLevel(const Level* level);

    const MatchContent& m_content;
    const IGameModeRules& m_rules;
    Rollback::RollbackTime m_time;
    GameState m_state;
    std::vector<Ball> m_balls;
    Engine::PhysicsWorld m_world;
    const Level* m_level;
    SubFrame m_subFrame;
};

} // namespace Game
