#include "game/cheats/MatchOverlay.h"

#include "engine/objects/Values.h"
#include "game/followers/GameManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"
#include "game/utils/BallHelpers.h"
#include "packages/rollback/ARollbackNetwork.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<MatchOverlay> s_type;
} // namespace

void MatchOverlay::Describe(Engine::TypeBuilder<MatchOverlay>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&MatchOverlay::m_text, &MatchOverlay::m_drawer>();
}

void MatchOverlay::OnUpdate()
{
    m_text->SetText(TellState() + TellWaitingFor());
    DrawBalls();
}

void MatchOverlay::DrawBalls() const
{
    constexpr float Ahead = 0.25F; // Seconds.
    const Engine::Vector3 returnSize{0.5F, 0.5F, 0.5F};
    for (const Ball& ball : m_game->m_simulation.GetMatch().Balls())
    {
        if (!ball.IsInPlay() || !ball.IsVisible())
            continue;
        const Engine::Colour colour = BallHelpers::GetColorForPlayer(ball.BallIndex() + 1);
        const Engine::Vector3& position = ball.Body().m_position;
        const Engine::Vector3& motion = ball.HasPendingHit() ? ball.m_ballHitVelocity : ball.Body().m_velocity;
        m_drawer->DrawLine(position, position + motion * Ahead, colour);
        m_drawer->DrawCube(ball.m_lastHitPosition, returnSize, colour);
    }
}

std::string MatchOverlay::TellState() const
{
    RIROSimulation& simulation = m_game->m_simulation;
    const GameState& state = simulation.State();
    const Ball* ball = simulation.LocalBall();
    const std::string place = Engine::Format(
        "Frame: {0}\nRound trip: {1} ms\nLevel: {2}\nNode: {3}\n", simulation.GetMatch().CurrentSubFrame(),
        simulation.Session()->Network().ServerRTT(), state.m_currentLevelName, state.m_currentNode);
    return place + Engine::Format(
                       "LevelShuffleSeed {0}\nCurrent Level {1}\nPlayer Index: {2}\nGameStage: {3}\nGamePhase: {4}\n",
                       state.m_levelShuffleSeed, state.m_currentLevel, ball ? ball->BallIndex() + 1 : 0,
                       m_game->m_game.CurrentStage(), state.m_phase);
}

std::string MatchOverlay::TellWaitingFor() const
{
    RIROSimulation& simulation = m_game->m_simulation;
    const Rollback::RollbackFrame* oldest = simulation.Session()->OldestFrame();
    if (!oldest || !simulation.FramePacer()->Stalled())
        return {};
    std::string text = "Waiting For:\n";
    for (int slot = 0; slot < int(oldest->m_playerInputData.size()); ++slot)
    {
        const RIROPlayer* player = m_game->m_players.GetPlayerByPlayerIndex(slot);
        if (oldest->m_playerInputData[std::size_t(slot)].m_predicted)
            text += Engine::Format(
                "<c={0}>[{1} {2}]</c>\n", BallHelpers::GetHexColorForPlayer(slot + 1), slot + 1,
                player ? player->m_alias : "");
    }
    return text;
}

} // namespace Game
