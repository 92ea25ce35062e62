/*
 * Runs one player of a match inside an application of its own. The constructor sets up the
 * realtime layer with this object as its listener, and the toy game, session and pacer exist only
 * once Initialise has been called with a network. After that Step moves the application first and
 * the game second. Recorded frames end up in m_states and the layer's callbacks in m_news, where a
 * test reads them.
 */
#include "tests/game/rooms/support/MatchPeer.h"

#include "engine/scenes/Assets.h"
#include "packages/core/configuration/ConfigManager.h"

namespace Realtime
{

MatchPeer::MatchPeer(int userId, const Rooms::Connector& connector, std::shared_ptr<const Engine::ClockSource> clock)
    : m_userId(userId),
      m_application(
          {.m_clock = clock,
           .m_assets = std::make_shared<Engine::FolderSource>("content"),
           .m_randomSeed = std::uint64_t(userId)}),
      m_random(unsigned(userId))
{
    const Engine::Context::Scope current(m_application.GetContext());
    m_console = std::make_unique<Engine::ConsoleCapture>();
    m_config = Engine::LoadResource<RealtimeConfig>("Realtime/RealtimeConfig");
    m_config->m_version = "1.0.0";
    m_layer = &Engine::GameObject::Create("Realtime").AddComponent<RoomServiceRealtimeLayer>();
    m_layer->m_applicationId = "match";
    m_layer->m_servers = {{"EU", "eu"}, {"US", "us"}};
    m_layer->SetConnector(Rooms::WithConditions(connector, m_conditions, *clock, unsigned(userId)));
    m_layer->Initialize(*m_config, *Core::ConfigManager::Instance().GetConfig<RealtimeConnectionConfig>(), *this);
    m_layer->InitialiseSimulator(*this);
    m_layer->RoomClient().SetUserId(std::to_string(userId));
    m_layer->CreatePlayerData("{}", Game::PlayerId(userId));
}

MatchPeer::~MatchPeer()
{
    // Quits while the members still stand, so that callbacks during the shutdown can write to
    // m_news and m_states.
    m_application.Quit();
}

void MatchPeer::Initialise(Rollback::ARollbackNetwork& network, int maxPlayerSlots)
{
    const Rollback::RollbackConfig config{
        .m_maxPredictionFrames = 16, .m_maxPlayerSlots = std::uint8_t(maxPlayerSlots), .m_substeps = 6};
    m_game = std::make_unique<Rollback::ToySimulation>(config);
    // Inputs run from 0 to 3, as 7 % 4 = 3. The generator is seeded with the user id, so a peer
    // repeats its inputs from run to run.
    m_game->m_localInput = [this](Rollback::ByteWriter& writer) { writer.Write(std::uint16_t(m_random() % 4)); };
    m_session = std::make_unique<Rollback::RollbackSession>(*m_game, network, config);
    m_pacer = std::make_unique<Rollback::RollbackFramePacer>(*m_session, 16);
    network.SetHandshakeHandler(*m_game);
    m_session->StartRecordingSession(*this);
}

void MatchPeer::Step()
{
    if (m_isAsleep)
        return;
    m_application.Step();
    if (!m_isFrozen)
        m_application.Do([this] { m_pacer->Update(); });
}

void MatchPeer::RecordFrames(const Rollback::RollbackHistory& history, int start, int end)
{
    if (end == history.End()) // The end of the session; the last frames may still have changed.
        return;
    // The frame at end isn't included. A frame that is recorded again replaces its earlier state.
    for (int i = start; i < end; ++i)
        m_states[history[i].m_frameNumber] = history[i].m_gameStateData.Reader().Read<std::uint64_t>();
}

void MatchPeer::OnSessionEnded()
{
    // With 100 as the last frame, upper_bound(68) finds 69, so 69 to 100 go and 68 stays. An empty
    // map has no last frame to count from.
    if (!m_states.empty())
        m_states.erase(m_states.upper_bound(m_states.rbegin()->first - UnsureFrames), m_states.end());
}

Engine::Task<bool> MatchPeer::OnDisconnected(ErrorCode code)
{
    m_news.push_back(Engine::Format("disconnected {0}", code));
    co_return true;
}

void MatchPeer::OnPlayerDataChanged(PlayerDataChange type, Game::PlayerId id, const PlayerEventData& data)
{
    m_news.push_back(Engine::Format("player {0} {1} {2}", int(type), id, data.m_actorNumber));
}

void MatchPeer::ReceivedPacket(std::uint8_t code, std::optional<std::string_view> data, Game::PlayerId sender)
{
    if (data)
        m_news.push_back(Engine::Format("packet {0} {1} {2}", code, *data, sender));
}

} // namespace Realtime
