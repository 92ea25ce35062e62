#pragma once

#include "game/match/RIROSimulation.h"

#include <random>

namespace Game
{

inline constexpr Rollback::RollbackConfig TestConfig{
    .m_maxPredictionFrames = 8,
    .m_maxPlayerSlots = 8,
    .m_maxGameStateBufferCapacity = 4096,
    .m_maxInputStateBufferCapacity = 512,
    .m_substeps = 6};

// The shipped levels and settings.
const MatchContent& ShippedContent();

// A mode with short waits, for any number of levels.
struct TestRules : IGameModeRules
{
    TestRules();

    const GameModeTimingsSettings& GetTimingSettings(const GameState&) const override { return m_timings; }
    const GameModeBotSettings& GetBotSettings(const GameState&) const override { return m_bots; }
    int LevelsToPlay(const GameState&) const override { return m_levelsToPlay; }
    int GetPointsEarned(const GameState&, int placement) const override { return 10 - placement; }

    struct Timings : GameModeTimingsSettings
    {
    } m_timings;
    GameModeBotSettings m_bots;
    int m_levelsToPlay = -1;
};

// Shoots now and then, anywhere.
struct TestBots : IBotInputs
{
    PlayerInput GetBotInputAtFrame(const Match& match, int slot, Frame frame) override;
};

struct TestLocalGame : ILocalGame
{
    const LocalPlayer& GetLocalPlayer() const override { return m_localPlayer; }
    Rollback::PlayerData GetPlayerData() const override
    {
        return {.m_playerId = {}, .m_boosts = {5, 5, 5}, .m_level = 3, .m_xp = 20, .m_name = m_localPlayer.Name()};
    }
    bool IsOwedFor(const GameState&) const override { return true; }
    MatchOptions GetMatchOptions() const override { return m_options; }
    Engine::Task<LevelOverrideData> LoadLevel(const LevelOverrideData& level, Engine::CancellationToken) override;

    LocalPlayer m_localPlayer;
    MatchOptions m_options;
    std::function<Engine::Task<>()> m_wait = []() -> Engine::Task<> { co_return; };
};

// What a player might do in a frame: most often nothing, else a boost or a shot, rather towards the goal.
std::optional<PlayerInput> RandomAction(std::mt19937& random, const Ball& ball);

// A match by itself, told what to do as a session would, frame by frame. It can go back and play frames again.
class TestMatch
{
public:
    explicit TestMatch(
        unsigned seed, GameMode mode = GameMode::Endless, ILocalGame::MatchOptions options = {},
        const MatchContent& content = ShippedContent());

    void Join(int slot) { m_events.push_back({Rollback::PlayerEvent::Add, PlayerOf(slot)}); }
    void Leave(int slot) { m_events.push_back({Rollback::PlayerEvent::Remove, PlayerOf(slot)}); }
    static Rollback::PlayerData PlayerOf(int slot);

    // In the next frame. Without them players say what the simulation has to say for them.
    void Act(int slot, const PlayerInput& action) { m_inputs[slot] = action; }
    void Decide(const HostEventInput& event) { m_hostEvent = event; }

    void PlayFrame();
    void PlayRandomFrame(std::mt19937& random);
    void PlaySeconds(double seconds);
    bool PlayUntil(const std::function<bool()>& isDone, double seconds = 120);
    bool PlayUntil(GamePhase phase)
    {
        return PlayUntil([=, this] { return State().m_phase == phase; });
    }

    // Plays the last frames again, and goes on from there, here or in another simulation, which knows nothing but the
    // saved state. Answers what came out differently, if anything.
    std::string PlayAgain(int frames, bool elsewhere = false);

    RIROSimulation& Simulation() { return *m_simulation; }
    const GameState& State() const { return m_simulation->State(); }
    GameState& State() { return m_simulation->GetMatch().State(); }
    Ball& BallOf(int slot) { return m_simulation->GetMatch().Balls()[std::size_t(slot)]; }
    PlayerInput InputOf(int slot); // In the last frame.
    Frame FrameNumber() const { return m_frameNumber; }
    Rollback::RollbackFrame& FrameAt(Frame number) { return m_frames[std::size_t(int(number)) % m_frames.size()]; }

    TestRules m_rules;
    TestLocalGame m_localGame;
    Rollback::SimulationEventHandler m_effects;

    TestBots m_bots;

private:
    void Simulate(Rollback::RollbackFrame& frame);

    std::unique_ptr<RIROSimulation> m_simulation;
    std::unique_ptr<RIROSimulation> m_other;
    Rollback::RollbackHistory m_history{TestConfig};
    std::vector<Rollback::RollbackFrame> m_frames;
    std::vector<Rollback::PlayerChange> m_events;
    std::map<int, PlayerInput> m_inputs;
    HostEventInput m_hostEvent;
    Frame m_frameNumber;
};

} // namespace Game
