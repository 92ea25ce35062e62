#pragma once

#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "game/rooms/IRealtimeLayerCallbacks.h"
#include "game/rooms/RealtimeConfig.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "packages/rollback/IFrameRecorder.h"
#include "packages/rollback/ISimInitHandler.h"
#include "packages/rollback/RollbackFramePacer.h"
#include "packages/rollback/RollbackSession.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/packages/rollback/support/ToySimulation.h"

#include <map>
#include <random>

namespace Realtime
{

// A phone with a small game on the realtime layer: an application of its own, behind a network of its own. It writes
// down what it hears, and each state that it is sure of.
class MatchPeer : public IRealtimeLayerCallbacks, private Rollback::ISimInitHandler, private Rollback::IFrameRecorder
{
public:
    MatchPeer(int userId, const Rooms::Connector& connector, std::shared_ptr<const Engine::ClockSource> clock);
    ~MatchPeer() override;

    // One frame.
    void Step();

    // Starts an operation of the layer.
    template<class F>
    auto Do(F&& operation)
    {
        return m_application.Do([&] { return operation(*m_layer); });
    }

    std::vector<std::string> TakeNews() { return std::exchange(m_news, {}); }

    const int m_userId;
    Rooms::LinkConditions m_conditions;
    bool m_isFrozen = false;                           // Hears everything, but its game stands still.
    bool m_isAsleep = false;                           // Does nothing at all.
    std::map<Rollback::Frame, std::uint64_t> m_states; // By frame.

    // A peer that falls out may have gone on by inputs that never counted for the others, as far as it could.
    static constexpr Rollback::Frame UnsureFrames{32};

    Engine::Application m_application; // All below belongs to it.
    std::unique_ptr<Engine::ConsoleCapture> m_console;
    RealtimeConfig* m_config;
    RoomServiceRealtimeLayer* m_layer;
    std::unique_ptr<Rollback::RollbackSession> m_session;

private:
    void Initialise(Rollback::ARollbackNetwork& network, int maxPlayerSlots) override;

    void OnSessionStarted(Rollback::Frame) override {}
    void RecordFrames(const Rollback::RollbackHistory& history, int start, int end) override;
    void OnSessionEnded() override;

    void OnConnected() override {}
    void OnConnectedToMaster() override { m_news.push_back("master"); }
    Engine::Task<bool> OnDisconnected(ErrorCode code) override;
    void OnJoinedRoom() override { m_news.push_back("joined"); }
    void OnLeftRoom() override { m_news.push_back("left"); }
    void OnPlayerDataChanged(PlayerDataChange type, Game::PlayerId id, const PlayerEventData& data) override;
    void ReceivedPacket(std::uint8_t code, std::optional<std::string_view> data, Game::PlayerId sender) override;

    std::mt19937 m_random;
    std::unique_ptr<Rollback::ToySimulation> m_game;
    std::unique_ptr<Rollback::RollbackFramePacer> m_pacer;
    std::vector<std::string> m_news;
};

} // namespace Realtime
