#include "game/match/GameController.h"

#include "game/match/AState.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const AState* GetState(GamePhase phase)
{
    static const LobbyState Lobby;
    static const LoadingState Loading;
    static const ToyState Toy;
    static const ResultsState Results;
    switch (phase)
    {
    case GamePhase::Lobby:
        return &Lobby;
    case GamePhase::Loading:
        return &Loading;
    case GamePhase::Toy:
        return &Toy;
    case GamePhase::Results:
        return &Results;
    default:
        return nullptr;
    }
}

} // namespace

void GameController::AdvanceFrame(SubFrame subFrame)
{
    const AState* state = GetState(m_match.State().m_phase);
    const GamePhase next = state ? state->AdvanceFrame(m_match, subFrame) : GamePhase::Undefined;
    if (next != GamePhase::Undefined)
        EnterPhase(next, subFrame);
}

void GameController::EnterPhase(GamePhase phase, SubFrame subFrame)
{
    Core::Log::Info(
        LogID::SIMULATION, "GameController state {0} -> {1}: {2}", m_match.State().m_phase, phase, subFrame);
    m_match.State().m_phase = phase;
    m_match.State().m_currentPhaseStartFrame = subFrame;
    GetState(phase)->EnterState(m_match, subFrame);
}

void GameController::PlayerJoined(int slot)
{
    if (const AState* state = GetState(m_match.State().m_phase))
        state->PlayerJoined(m_match, slot);
}

void GameController::PlayerLeft(int slot)
{
    if (const AState* state = GetState(m_match.State().m_phase))
        state->PlayerLeft(m_match, slot);
}

} // namespace Game
