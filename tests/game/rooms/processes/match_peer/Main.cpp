#include "engine/time/ClockSource.h"
#include "services/rooms/transport/TcpLink.h"
#include "tests/game/rooms/support/MatchPeer.h"

#include <cstdio>
#include <optional>
#include <thread>

#include <poll.h>
#include <unistd.h>

// A player of the match in the room EUTEST: match_peer ADDRESS USER DELAY JITTER. It comes back whenever it falls out.
// Prints each frame that it is sure of with its state, and every second @ and how far the match is ahead of the
// server's time, in milliseconds. Any line of input cuts its network for three seconds; the end of the input ends it.

using namespace Realtime;
using namespace std::chrono_literals;

namespace
{

enum class Command
{
    None,
    Drop,
    Quit
};

Command ReadCommand()
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    char text[16];
    if (poll(&input, 1, 0) == 0)
        return Command::None;
    return read(STDIN_FILENO, text, sizeof(text)) > 0 ? Command::Drop : Command::Quit;
}

Engine::Task<RequestResult> Enter(IRealtimeLayer& layer, Game::PlayerId player)
{
    RequestResult result = co_await layer.Connect(player);
    if (result.m_successful)
        result = co_await layer.JoinPrivateRoom("EUTEST", true, Game::GameMode::BestOf);
    co_return result;
}

} // namespace

int main(int, char** arguments)
{
    const auto connect = [address = std::string(arguments[1])](const std::string&)
    { return Rooms::OpenTcpLink(address); };
    const int userId = std::atoi(arguments[2]);
    const auto clock = std::make_shared<Engine::SystemClockSource>();
    MatchPeer peer(userId, connect, clock);
    peer.m_conditions.m_delay = std::chrono::milliseconds(std::atoi(arguments[3]));
    peer.m_conditions.m_jitter = std::chrono::milliseconds(std::atoi(arguments[4]));

    std::optional<Engine::Task<RequestResult>> entering;
    std::chrono::nanoseconds networkReturns{};
    Rollback::Frame lastPrinted;
    std::int64_t lastSecond = 0;
    for (Command command; (command = ReadCommand()) != Command::Quit; std::this_thread::sleep_for(4ms))
    {
        if (command == Command::Drop)
            networkReturns = clock->Monotonic() + 3s;
        peer.m_conditions.m_isDown = clock->Monotonic() < networkReturns;
        if (!peer.m_layer->HasJoinedRoom() && (!entering || entering->IsComplete()))
            entering = peer.Do(
                [&](IRealtimeLayer& layer)
                { return lastPrinted.IsNone() ? Enter(layer, Game::PlayerId(userId)) : layer.ReconnectAndRejoin(); });
        peer.Step();

        for (auto state = peer.m_states.upper_bound(lastPrinted);
             state != peer.m_states.end() && state->first + MatchPeer::UnsureFrames <= peer.m_states.rbegin()->first;
             ++state)
        {
            std::printf("%d %llu\n", int(state->first), static_cast<unsigned long long>(state->second));
            lastPrinted = state->first;
        }
        if (const std::int64_t now = peer.m_layer->RoomClient().ServerTime();
            peer.m_session->IsSynced() && now / 1000 != std::exchange(lastSecond, now / 1000))
            std::printf("@%lld\n", 16LL * int(peer.m_session->CurrentSubstepFrameNumber()) - now);
        std::fflush(stdout);
    }
}
