/*
 * Plays whole matches between several peers without waiting for real time. Run is the only place
 * where time moves: it advances the clock, then both servers, then the peers, in steps of 10 ms.
 * Await and the Add methods are built on it, so the other peers play on while one of them waits.
 * What the peers recorded meanwhile is compared by ExpectSameGame.
 */
#pragma once

#include "engine/time/ClockSource.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/game/rooms/support/MatchPeer.h"

#include <gtest/gtest.h>

namespace Realtime
{

// Phones and two regions' servers on one virtual clock.
class MatchWorld
{
public:
    // The same people in two rooms, one after the other: whatever happened in the first may not matter in the second.
    static void PlayTwice(const std::function<void(MatchWorld&)>& trouble)
    {
        MatchWorld world;
        trouble(world);
        world.GoToNextRoom();
        SCOPED_TRACE("in the second room");
        trouble(world);
    }

    // Or who has that id already.
    MatchPeer& Add(int userId)
    {
        // This lets PlayTwice run the same trouble again: the second time its ids find the peers
        // of the first room, and AddConnected connects them anew.
        if (const auto known = std::ranges::find(m_peers, userId, &MatchPeer::m_userId); known != m_peers.end())
            return **known;
        // The peer doesn't exist yet when its connector is made, so the connector keeps the place
        // that the peer will take. It can't be called before emplace_back is done, and peers must
        // keep their places in m_peers.
        const auto connect = [this, place = m_peers.size()](const std::string& address)
        { return (address == "eu" ? m_europe : m_america).Open({}, &m_peers[place]->m_conditions); };
        return *m_peers.emplace_back(std::make_unique<MatchPeer>(userId, connect, m_clock));
    }

    // In the region EU.
    MatchPeer& AddConnected(int userId)
    {
        MatchPeer& peer = Add(userId);
        // The region has to be chosen before Connect, which decides by it where to go.
        Do(peer, [](IRealtimeLayer& layer) { layer.SetRegionTokenOverride("EU"); });
        EXPECT_TRUE(Await(peer, &IRealtimeLayer::Connect, Game::PlayerId(userId)).m_successful);
        peer.TakeNews();
        return peer;
    }

    MatchPeer& AddPlaying(int userId)
    {
        MatchPeer& peer = AddConnected(userId);
        EXPECT_TRUE(Await(peer, &IRealtimeLayer::JoinPrivateRoom, m_room, true, Game::GameMode::BestOf).m_successful);
        // Time for the new peer to catch up with the match, 100 steps of everyone.
        Run(1000);
        EXPECT_TRUE(peer.m_session->IsSynced());
        peer.TakeNews();
        return peer;
    }

    void Run(int milliseconds)
    {
        // Rounds up to whole steps: Run(15) advances 20 ms, and Run(0) does nothing.
        for (; milliseconds > 0; milliseconds -= 10)
        {
            m_clock->Advance(std::chrono::milliseconds(10));
            m_europe.Update();
            m_america.Update();
            for (const auto& peer : m_peers)
                peer->Step();
        }
    }

    static void Do(MatchPeer& peer, void (*operation)(IRealtimeLayer&)) { peer.Do(operation); }

    // The result of an operation of the peer's layer.
    template<class T, class... Parameters, class... Arguments>
    T Await(MatchPeer& peer, Engine::Task<T> (IRealtimeLayer::*operation)(Parameters...), Arguments... arguments)
    {
        const Engine::Task<T> task = peer.Do([&](IRealtimeLayer& layer) { return (layer.*operation)(arguments...); });
        // Gives up after 1000 steps, which is 10 seconds on the virtual clock.
        for (int i = 0; i < 1000 && !task.IsComplete(); ++i)
            Run(10);
        return task.Result();
    }

    // Whoever was sure of a frame saw the same one. Answers how many frames there were.
    int ExpectSameGame() const
    {
        std::map<Rollback::Frame, std::uint64_t> states;
        // The first peer to have a frame sets its state, and try_emplace returns that one to the
        // later peers. If one has 7 for frame 5 and the next has 8, the second comparison fails. A
        // frame that only one peer has still counts in the answer.
        for (const auto& peer : m_peers)
            for (const auto& [frame, state] : peer->m_states)
                EXPECT_EQ(states.try_emplace(frame, state).first->second, state) << int(frame);
        return int(states.size());
    }

    std::string m_room = "EUTEST";
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_europe{*m_clock};
    Rooms::LocalServer m_america{*m_clock};
    // Declared last so that the peers go first, while the servers and the clock that they use
    // still exist.
    std::vector<std::unique_ptr<MatchPeer>> m_peers;

private:
    void GoToNextRoom()
    {
        for (const auto& peer : m_peers)
        {
            // Trouble ends before the disconnection, since a sleeping peer would not step and so
            // could not carry it out.
            peer->m_conditions = {};
            peer->m_isFrozen = peer->m_isAsleep = false;
            Do(*peer, [](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::ManualDisconnection); });
        }
        Run(1000);
        for (const auto& peer : m_peers)
        {
            // Only after the second above, in which the ending sessions may still touch the
            // states. Frames of the next room can have the same numbers and would be compared with
            // the old ones.
            peer->m_states.clear();
            peer->m_console->Clear();
        }
        m_room = "EUNEXT";
    }
};

} // namespace Realtime
