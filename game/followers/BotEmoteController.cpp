#include "game/followers/BotEmoteController.h"

#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "game/customization/VisualDataManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RealtimeManager.h"

namespace Game
{

namespace
{

std::size_t DrawBelow(std::size_t count)
{
    return std::size_t(Engine::Random::Current().Range(0, int(count)));
}

} // namespace

void BotEmoteController::Tick()
{
    const Realtime::IRealtimeLayer& layer = m_realtime.Layer();
    const double now = Engine::Clock::Current().Time();
    if (now < m_nextEmote || !layer.HasJoinedRoom() || !layer.GetLocalPlayer().m_isHost)
        return;
    ShowRandomEmote(now);
    m_nextEmote = now + double(Engine::Random::Current().Range(0.1F, 0.25F));
}

void BotEmoteController::ShowRandomEmote(double now)
{
    const auto& emotes = m_visuals.Get<EmoteVisualDatabase>();
    const std::vector<PlayerId> bots = FindIdleBots(now);
    if (emotes.Count() == 0 || bots.empty())
        return;
    const PlayerId bot = bots[DrawBelow(bots.size())];
    const std::int32_t id = emotes.GetAtIndex(DrawBelow(emotes.Count())).m_id;
    m_realtime.BroadcastPacket(PacketCodes::Emote, RIROPacket::EmojiPacket{bot, id}.ToJSON(), false);
    m_silentUntil[bot] = now + double(Engine::Random::Current().Range(2.0F, 12.0F));
}

std::vector<PlayerId> BotEmoteController::FindIdleBots(double now) const
{
    const GameState& state = m_simulation.State();
    std::vector<PlayerId> idle;
    for (const PlayerState& bot : state.m_players.Bots())
    {
        const bool isIdle = state.m_phase == GamePhase::Loading || bot.m_currentState == PlayState::Spectating;
        const auto silence = m_silentUntil.find(bot.m_orvaneId);
        const bool isSilent = silence != m_silentUntil.end() && now < silence->second;
        // An emote of number 0 would be the host's own.
        if (bot.m_orvaneId > PlayerId(0) && isIdle && !isSilent)
            idle.push_back(bot.m_orvaneId);
    }
    return idle;
}

} // namespace Game
