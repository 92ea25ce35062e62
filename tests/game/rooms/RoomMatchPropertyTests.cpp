#include "tests/game/rooms/support/MatchWorld.h"

using namespace Realtime;

namespace
{

// Players who come back whenever they fall out of their match.
class StubbornPlayers
{
public:
    StubbornPlayers(MatchWorld& world, int count, unsigned seed) : m_world(world), m_random(seed)
    {
        for (int i = 1; i <= count; ++i)
        {
            MatchPeer& peer = world.AddPlaying(i);
            peer.m_conditions.m_delay = std::chrono::milliseconds(Below(100));
            peer.m_conditions.m_jitter = std::chrono::milliseconds(Below(100));
            m_returns.push_back({});
        }
    }

    int Below(int n) { return int(m_random() % unsigned(n)); }

    void Run(int milliseconds)
    {
        for (; milliseconds > 0; milliseconds -= 100)
        {
            m_world.Run(100);
            for (std::size_t i = 0; i < m_returns.size(); ++i)
                ReturnIfOut(*m_world.m_peers[i], m_returns[i]);
        }
    }

    void Disturb()
    {
        MatchPeer& peer = *m_world.m_peers[std::size_t(Below(int(m_returns.size())))];
        const int duration = 1000 + Below(3000);
        switch (Below(6))
        {
        case 0:
            peer.m_conditions.m_isDown = true;
            Run(duration);
            peer.m_conditions.m_isDown = false;
            break;
        case 1:
            peer.m_isFrozen = true;
            Run(duration);
            peer.m_isFrozen = false;
            break;
        case 2:
            peer.m_isAsleep = true;
            Run(duration);
            peer.m_isAsleep = false;
            break;
        case 3:
            peer.Do([](IRealtimeLayer& layer) { layer.Disconnect(ErrorCode::Timeout); });
            break;
        case 4:
            peer.Do([](IRealtimeLayer& layer) { layer.LeaveRoom().Forget(); });
            break;
        case 5:
            for (const auto& member : m_world.m_peers)
                member->Do([](RoomServiceRealtimeLayer& layer) { layer.RoomClient().AskForOtherHost(); });
            break;
        }
    }

private:
    static void ReturnIfOut(MatchPeer& peer, std::optional<Engine::Task<RequestResult>>& returning)
    {
        if (!peer.m_layer->HasJoinedRoom() && (!returning || returning->IsComplete()))
            returning = peer.Do([](IRealtimeLayer& layer) { return layer.ReconnectAndRejoin(); });
    }

    MatchWorld& m_world;
    std::mt19937 m_random;
    std::vector<std::optional<Engine::Task<RequestResult>>> m_returns;
};

} // namespace

TEST(RoomMatchTest, AllPlayTheSameGameWhateverHappensToOne)
{
    const char* fixedSeed = std::getenv("ROOM_MATCH_SEED");
    const unsigned firstSeed = fixedSeed ? unsigned(std::atoi(fixedSeed)) : std::random_device()() % 1'000'000;
    for (unsigned seed = firstSeed; seed < firstSeed + 5; ++seed)
    {
        SCOPED_TRACE(seed);
        MatchWorld::PlayTwice(
            [seed](MatchWorld& world)
            {
                StubbornPlayers players(world, 4, seed);
                for (int i = 0; i < 10; ++i)
                {
                    players.Run(4000);
                    players.Disturb();
                }
                players.Run(10'000);
                for (const auto& peer : world.m_peers)
                    EXPECT_TRUE(peer->m_session->IsSynced());
                EXPECT_GT(world.ExpectSameGame(), 300);
            });
    }
}
