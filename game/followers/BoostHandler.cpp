#include "game/followers/BoostHandler.h"

#include "game/player/BoostManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/rollback/ARollbackNetwork.h"

namespace Game
{

using Core::Log;
using LogID::BOOST;

void BoostHandler::OnSynchronised()
{
    m_own = {};
}

void BoostHandler::Tick()
{
    for (const Ball& ball : m_simulation.GetMatch().Balls())
        ShowBoost(ball);
    const Match& match = m_simulation.GetMatch();
    const PlayerState* player = match.State().m_players.TryGetPlayerState(match.LocalPlayerId());
    if (player && !player->m_isBot && HasJoined())
        UpdateLocalBoosts(*player);
}

// A match that the room has kept has an older record of the player until they are back in it.
bool BoostHandler::HasJoined() const
{
    Rollback::RollbackSession& session = *m_simulation.Session();
    return session.NewestFrame()->m_playerSlots.IndexOf(session.Network().LocalPlayer()) >= 0;
}

void BoostHandler::ShowBoost(const Ball& ball)
{
    BoostType& shown = m_activeBoosts[std::size_t(ball.BallIndex())];
    if (shown == ball.m_currentBoost)
        return;
    Log::Info(BOOST, "Ball (Player {0}) Boost changed from {1} to {2}", ball.BallIndex(), shown, ball.m_currentBoost);
    shown = ball.m_currentBoost;
    m_services.m_stage.ShowBoost(ball);
    if (m_simulation.GetMatch().IsLocal(ball)) // It may have lost one that wasn't used: in the water, say.
        m_boosts.OnBoostChanged().Raise(ball.m_currentBoost);
}

void BoostHandler::UpdateLocalBoosts(const PlayerState& player)
{
    auto& [inMatch, onTheirWay] = m_own;
    if (!inMatch)
        inMatch = player.m_playerBoosts;
    for (const BoostType type : AllBoosts)
    {
        const int gained = player.m_playerBoosts[type] - std::exchange((*inMatch)[type], player.m_playerBoosts[type]);
        const int arrived = std::clamp(gained, 0, onTheirWay[type]);
        onTheirWay[type] -= arrived;
        // Where the match corrects itself, a use may turn out not to have happened. Nothing else gives boosts back, and
        // whatever a host makes of the match, it takes none that the player hasn't used.
        const int used = std::clamp(arrived - gained, -m_taken[type], m_simulation.BoostsUsed()[type] - m_taken[type]);
        m_taken[type] += used;
        if (used != 0)
            TakeUsed(type, used);
    }
    if (onTheirWay == BoostCounts())
        GiveNew();
}

void BoostHandler::TakeUsed(BoostType type, int used)
{
    const int saved = m_boosts.GetBoostCount(type);
    const int count = std::max(saved - used, 0);
    Log::Info(BOOST, "{0} boost count changed: {1}=>{2}", type, saved, count);
    m_boosts.SaveBoostValue(type, count);
    const Ball* ball = m_simulation.LocalBall();
    m_boosts.OnBoostChanged().Raise(ball ? ball->m_currentBoost : BoostType::None);
    const GameState& state = m_simulation.State();
    if (used > 0)
        m_services.m_reports.BoostConsumed(
            type, used, count, Engine::Format("{0}~{1}", state.m_currentLevelName, state.m_currentNode));
}

void BoostHandler::GiveNew()
{
    auto& [inMatch, onTheirWay] = m_own;
    for (const BoostType type : AllBoosts)
        onTheirWay[type] = std::max(m_boosts.GetBoostCount(type) - (*inMatch)[type], 0);
    if (onTheirWay != BoostCounts())
        m_simulation.QueueAction({.m_type = PlayerInput::InputType::BoostsGiven, .m_boosts = onTheirWay});
}

} // namespace Game
