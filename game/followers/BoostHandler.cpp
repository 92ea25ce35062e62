#include "game/followers/BoostHandler.h"

#include "game/player/BoostManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::BOOST;

void BoostHandler::Tick()
{
    for (const Ball& ball : m_simulation.GetMatch().Balls())
        ShowBoost(ball);
    if (const Ball* ball = m_simulation.LocalBall())
        UpdateLocalBoostCount(*ball);
}

void BoostHandler::ShowBoost(const Ball& ball)
{
    BoostType& shown = m_activeBoosts[std::size_t(ball.BallIndex())];
    if (shown == ball.m_currentBoost)
        return;
    Log::Info(BOOST, "Ball (Player {0}) Boost changed from {1} to {2}", ball.BallIndex(), shown, ball.m_currentBoost);
    shown = ball.m_currentBoost;
    m_services.m_stage.ShowBoost(ball);
}

void BoostHandler::UpdateLocalBoostCount(const Ball& ball)
{
    const GameState& state = m_simulation.State();
    const PlayerState* player = state.m_players.TryGetPlayerState(ball.m_orvaneId);
    if (!player)
    {
        Log::Error(BOOST, "Could not get player state from ball {0}", ball.m_orvaneId);
        return;
    }
    for (const BoostType type : {BoostType::Speed, BoostType::Wings, BoostType::Bounce})
    {
        const int saved = m_boosts.GetBoostCount(type);
        const int count = player->m_playerBoosts.at(std::size_t(type) - 1);
        if (saved == count)
            continue;
        Log::Info(BOOST, "{0} boost count changed: {1}=>{2}", type, saved, count);
        m_boosts.SaveBoostValue(type, count);
        m_boosts.OnBoostChanged().Raise(ball.m_currentBoost);
        if (count < saved)
            m_services.m_reports.BoostConsumed(
                type, saved - count, count, Engine::Format("{0}~{1}", state.m_currentLevelName, state.m_currentNode));
    }
}

} // namespace Game
