#include "game/match/AState.h"
#include "game/match/BotIdentityManager.h"

namespace Game
{

namespace
{

// When bots come, slot by slot, counted from when they may. The same on every peer, and each time it is asked.
std::array<SubFrame, Engine::PhysicsWorld::BallCount> GetBotFillTimes(const Match& match, SubFrame fillTime)
{
    const int interval = int(fillTime) / (match.MaxPlayerSlots() + 2);
    const int jitter = 2 * interval / match.MaxPlayerSlots();
    MatchRandom random(match.State().m_botNameShuffleSeed);
    std::array<SubFrame, Engine::PhysicsWorld::BallCount> times{};
    for (int slot = 0; slot < match.MaxPlayerSlots(); ++slot)
    {
        const SubFrame time(slot * interval - jitter + int(random.Below(std::uint32_t(2 * jitter))));
        times[std::size_t(slot)] = std::clamp(time, SubFrame(0), fillTime);
    }
    return times;
}

void AddBots(Match& match, SubFrame subFrame, SubFrame fillStart, SubFrame fillTime)
{
    const auto times = GetBotFillTimes(match, fillTime);
    const GameState& state = match.State();
    const SubFrame last = state.m_nextPhaseAtFrame - SubFrame(1);
    for (int slot = state.m_mode == GameMode::NUF ? 1 : 0; slot < match.MaxPlayerSlots(); ++slot)
        if (subFrame == std::min(fillStart + times[std::size_t(slot)], last) &&
            !state.m_players.Humans()[std::size_t(slot)].IsActive())
            BotIdentityManager(match).TryAddBot(slot, true);
}

} // namespace

void LobbyState::EnterState(Match& match, SubFrame subFrame) const
{
    match.QueueEvent(RoomEvent::LobbyOpened);
    EndAfter(match, subFrame, match.Timings().m_lobbyPlayerJoinTime + match.Timings().m_lobbyBotFillTime);
}

GamePhase LobbyState::AdvanceFrame(Match& match, SubFrame subFrame) const
{
    GameState& state = match.State();
    if (subFrame >= state.m_nextPhaseAtFrame)
    {
        match.QueueEvent(RoomEvent::LobbyClosed);
        return GamePhase::Loading;
    }

    const SubFrame fillTime = match.SecondsToSubFrames(match.Timings().m_lobbyBotFillTime);
    SubFrame fillStart =
        state.m_currentPhaseStartFrame + match.SecondsToSubFrames(match.Timings().m_lobbyPlayerJoinTime);
    if (fillStart >= state.m_nextPhaseAtFrame)
        fillStart = state.m_currentPhaseStartFrame;
    if (state.m_players.ActivePlayerCount() == match.MaxPlayerSlots())
        state.m_nextPhaseAtFrame = std::min(state.m_nextPhaseAtFrame, subFrame + fillTime);
    if (subFrame >= fillStart)
        AddBots(match, subFrame, fillStart, fillTime);
    return GamePhase::Undefined;
}

void LobbyState::PlayerLeft(Match& match, int slot) const
{
    match.State().m_players.Humans()[std::size_t(slot)].Reset();
}

} // namespace Game
