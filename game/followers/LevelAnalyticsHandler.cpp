#include "game/followers/LevelAnalyticsHandler.h"

#include "engine/time/Clock.h"
#include "game/customization/VisualDataManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/online/RealtimeManager.h"

#include <cmath>

namespace Game
{

namespace
{

double Now()
{
    return Engine::Clock::Current().RealtimeSinceStartup();
}

} // namespace

LevelAnalyticsHandler::LevelAnalyticsHandler(const Sources& sources, IMatchReports& reports)
    : m_sources(sources),
      m_reports(reports)
{
    m_sources.m_realtime.OnPacketReceived().Add([this](const RIROPacket& packet) { OnPacket(packet); });
}

void LevelAnalyticsHandler::OnGameClosed()
{
    m_phaseCache = GamePhase::Undefined;
    if (std::exchange(m_level, std::nullopt))
        m_reports.LevelLeft();
}

void LevelAnalyticsHandler::Tick()
{
    FollowBall();
    const GamePhase phase = m_sources.m_simulation.State().m_phase;
    const GamePhase former = std::exchange(m_phaseCache, phase);
    if (phase == GamePhase::Toy && (former == GamePhase::Undefined || former == GamePhase::Loading) && !m_level)
        Begin();
    else if (phase == GamePhase::Results && former == GamePhase::Toy && m_level)
        End();
}

// The standings have a goal once nothing can change it, nor who was faster.
void LevelAnalyticsHandler::FollowBall()
{
    const Ball* ball = m_sources.m_simulation.LocalBall();
    if (!m_level || !ball || !ball->HasSunkBall())
        return;
    if (!m_level->m_sunk)
        m_level->m_sunk = Now();
    const LeaderboardEntry* entry = m_sources.m_leaderboard.GetUserLeaderboardEntry(ball->m_orvaneId);
    if (entry && entry->DidFinish())
        End();
}

void LevelAnalyticsHandler::Begin()
{
    RIROLevelEventData data;
    Fill(data);
    const PlayerState* player = LocalPlayer();
    m_level = {Now(), std::nullopt, player ? player->m_playerBoosts : BoostCounts()};
    m_reports.LevelStart(data);
    m_sources.m_room.m_entry = ToyRoomController::EntryContext::Remained;
    m_sources.m_latency.BeginSampling();
}

void LevelAnalyticsHandler::End()
{
    m_sources.m_latency.EndSampling();
    RIROLevelEndData data;
    Fill(data);
    data.m_playTime = int(std::lrint(m_level->m_sunk.value_or(Now()) - m_level->m_start));
    data.m_boostsUsed = GetBoostUsedCount();
    data.m_wonByPlayer = WonByPlayer();
    data.m_maxLatency = m_sources.m_latency.Maximum();
    data.m_averageLatency = m_sources.m_latency.Average();
    if (const Ball* ball = m_sources.m_simulation.LocalBall())
    {
        data.m_shotsTaken = ball->m_totalStrokes;
        data.m_firstShot = ball->m_timeForFirstHit;
        data.m_holeFinished = ball->HasSunkBall();
        data.m_rank = data.m_holeFinished ? m_sources.m_simulation.GetMatch().GetBallSunkPosition(*ball) : 0;
    }
    FillCosmetics(data);
    m_level.reset();
    m_reports.LevelEnd(data);
}

// ---- What is reported ----------------------------------------------------------------------------------------------

void LevelAnalyticsHandler::Fill(RIROLevelEventData& data) const
{
    const GameState& state = m_sources.m_simulation.State();
    const Realtime::IRealtimeRoom& room = m_sources.m_realtime.Layer().GetRoom();
    const std::span<const Ball> balls = m_sources.m_simulation.GetMatch().Balls();
    const Ball* ball = m_sources.m_simulation.LocalBall();
    const PlayerState* player = LocalPlayer();

    data.m_instanceUID = GetInstanceUID();
    data.m_levelID = Engine::Format("{0}~{1}", state.m_currentLevelName, state.m_currentNode);
    data.m_startingPosition = player ? player->m_slotIndex : -1;
    data.m_usersPlaying =
        int(std::ranges::count_if(balls, [](const Ball& other) { return other.IsInPlay() && !other.m_isBot; }));
    data.m_botsPlaying =
        int(std::ranges::count_if(balls, [](const Ball& other) { return other.IsInPlay() && other.m_isBot; }));
    data.m_usersPending = data.m_usersPlaying + data.m_botsPlaying; // Everybody who has a place.
    data.m_roomID = room.RoomName();
    data.m_roomSize = int(balls.size());
    data.m_mode = room.IsVisible() ? "Public" : "Private";
    const bool isPlaying = ball && (ball->IsVisible() || ball->HasSunkBall() || ball->HasDrownedBall());
    data.m_userStatus = isPlaying ? "Playing" : "Pending";
    data.m_gameMode = state.m_mode;
    data.m_nufPart = state.m_nufPart;
    data.m_roundNumber = state.m_totalCompletedLevels;
    data.m_entryMethod = Engine::EnumToText(m_sources.m_room.m_entry);
}

void LevelAnalyticsHandler::FillCosmetics(RIROLevelEndData& data) const
{
    const RIROPlayer* player = m_sources.m_players.GetPlayerByID(m_sources.m_simulation.GetMatch().LocalPlayerId());
    if (!player)
        return;
    const auto nameIn = [](const AVisualDatabase& items, std::int32_t id)
    {
        const AVisualDefinition* item = items.GetFromID(id);
        return item ? item->Name() : std::string();
    };
    data.m_ball = nameIn(m_sources.m_visuals.Get<BallVisualDatabase>(), player->m_ballId);
    data.m_trail = nameIn(m_sources.m_visuals.Get<BallTrailVisualDatabase>(), player->m_ballTrailId);
    data.m_flag = nameIn(m_sources.m_visuals.Get<FlagVisualDatabase>(), player->m_flagId);
    data.m_holeEffect = nameIn(m_sources.m_visuals.Get<GoalVFXVisualDatabase>(), player->m_goalVfxId);
}

std::string LevelAnalyticsHandler::GetInstanceUID() const
{
    const Realtime::IRealtimeLayer& layer = m_sources.m_realtime.Layer();
    return Engine::Format(
        "{0}~{1}~{2}", m_sources.m_realtime.Layer().GetRoom().RoomName(),
        layer.GetRoomProperty(Realtime::RoomProperty::Created).value_or(0),
        m_sources.m_simulation.State().m_totalCompletedLevels + 1);
}

std::string LevelAnalyticsHandler::GetBoostUsedCount() const
{
    const PlayerState* player = LocalPlayer();
    const BoostCounts& before = m_level->m_boosts;
    const BoostCounts& after = player ? player->m_playerBoosts : before;
    std::string used;
    for (const BoostType type : AllBoosts)
        used += (used.empty() ? "" : "~") + std::to_string(std::max(before[type] - after[type], 0));
    return used;
}

bool LevelAnalyticsHandler::WonByPlayer() const
{
    const Match& match = m_sources.m_simulation.GetMatch();
    return std::ranges::any_of(
        match.Balls(),
        [&](const Ball& ball) { return ball.HasSunkBall() && !ball.m_isBot && match.GetBallSunkPosition(ball) == 1; });
}

const PlayerState* LevelAnalyticsHandler::LocalPlayer() const
{
    return m_sources.m_simulation.State().m_players.TryGetPlayerState(
        m_sources.m_simulation.GetMatch().LocalPlayerId());
}

// ---- Emotes --------------------------------------------------------------------------------------------------------

void LevelAnalyticsHandler::OnPacket(const RIROPacket& packet) const
{
    if (packet.m_code != PacketCodes::Emote || !packet.m_sender || !packet.m_sender->m_isLocal)
        return;
    if (const AVisualDefinition* emote = m_sources.m_visuals.Get<EmoteVisualDatabase>().GetFromID(packet.m_data.m_id))
        m_reports.EmotePressed(Engine::Format("{0}~{1}", GetInstanceUID(), DescribeMoment()), emote->Name());
}

std::string_view LevelAnalyticsHandler::DescribeMoment() const
{
    switch (m_phaseCache)
    {
    case GamePhase::Lobby:
        return "Lobby";
    case GamePhase::Loading:
        return "WaitingForPlayers";
    case GamePhase::Results:
        return "Leaderboard";
    case GamePhase::Toy:
    {
        const PlayerState* player = LocalPlayer();
        if (!player)
            return "NotInGame";
        return player->m_currentState == PlayState::Playing      ? "Playing"
               : player->m_currentState == PlayState::Spectating ? "Spectating"
                                                                 : "NotReady";
    }
    default:
        return "Unknown";
    }
}

} // namespace Game
