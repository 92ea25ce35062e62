#include "services/sockets/SocketLimit.h"
#include "tools/room_load/Attack.h"
#include "tools/room_load/Crowd.h"
#include "tools/servers/Delays.h"
#include "tools/servers/ServerProcess.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <optional>
#include <string_view>
#include <thread>

namespace
{

constexpr const char* Help =
    "Usage: room_load [--attack|--joins] [ROOMS [SECONDS [CORES]]]\n"
    "\n"
    "Measures the room_server that lies beside it. The server gets 2 cores; from the others,\n"
    "8 players in each of 250 rooms send an input every 96 ms for 20 seconds. A delay runs\n"
    "from sending an input to hearing it.\n"
    "With --attack a thousand other connections do their worst meanwhile. With --joins they join\n"
    "random rooms without end, and it fails when one input in a hundred needs more than 50 ms.\n";

constexpr int UsualConnections = 256;
constexpr Crowd::Time LongestDelay = std::chrono::milliseconds(50);

} // namespace

int main(int count, char** arguments)
try
{
    std::optional<Attack::Kind> attackKind;
    if (count > 1 && arguments[1] == std::string_view("--attack"))
        attackKind = Attack::Kind::Everything;
    if (count > 1 && arguments[1] == std::string_view("--joins"))
        attackKind = Attack::Kind::RandomJoins;
    arguments += attackKind.has_value();
    count -= attackKind.has_value();
    const int rooms = count > 1 ? std::atoi(arguments[1]) : 250;
    const int seconds = count > 2 ? std::atoi(arguments[2]) : 20;
    const int cores = count > 3 ? std::atoi(arguments[3]) : 2;
    if (count > 4 || rooms <= 0 || seconds <= 0 || cores <= 0)
    {
        std::fputs(Help, stderr);
        return arguments[1] == std::string_view("--help") ? 0 : 2;
    }

    Sockets::RaiseLimit();
    const std::string connections = std::to_string(std::max(rooms * Crowd::PlayersPerRoom, UsualConnections));
    const Tools::ServerProcess server("room_server", {"--port", "0", "--per-address", connections}, cores);
    const std::string address = "127.0.0.1:" + server.Place();
    const int takenCores = cores + int(attackKind.has_value()); // Attackers never rest.
    const int threadCount = std::clamp(int(std::thread::hardware_concurrency()) - takenCores, 1, rooms);
    std::vector<std::unique_ptr<Crowd>> crowds;
    for (int i = 0; i < threadCount; ++i)
        crowds.push_back(std::make_unique<Crowd>(address, rooms * i / threadCount, rooms * (i + 1) / threadCount));

    std::atomic<bool> isComplete = true;
    const auto onAll = [&crowds](const auto& act)
    {
        std::vector<std::jthread> threads;
        for (const auto& crowd : crowds)
            threads.emplace_back([&act, &crowd] { act(*crowd); });
    };
    onAll(
        [&isComplete](Crowd& crowd)
        {
            if (!crowd.Gather())
                isComplete = false;
        });
    if (!isComplete)
        throw std::runtime_error("The players did not get into their rooms");
    std::optional<Attack> attack;
    if (attackKind)
        attack.emplace(std::uint16_t(std::stoi(server.Place())), *attackKind);
    onAll([seconds](Crowd& crowd) { crowd.Play(std::chrono::seconds(seconds)); });

    attack.reset();

    std::vector<Crowd::Time> delays;
    std::size_t expected = 0;
    for (const auto& crowd : crowds)
    {
        delays.insert(delays.end(), crowd->Delays().begin(), crowd->Delays().end());
        expected += crowd->Expected();
    }
    std::printf("rooms      %d of %d players\n", rooms, Crowd::PlayersPerRoom);
    std::printf("messages   %zu/s in, %zu/s out\n", expected / 7 / seconds, expected / seconds);
    std::printf("delay      %s\n", Tools::DescribeDelays(delays).c_str());
    std::printf("memory     %.1f MB\n", double(server.MemoryInKilobytes()) / 1024);
    std::printf("lost       %zu\n", expected - delays.size());
    const auto isLate = [](Crowd::Time delay) { return delay > LongestDelay; };
    const std::size_t late = std::size_t(std::ranges::count_if(delays, isLate)) + expected - delays.size();
    return attackKind == Attack::Kind::RandomJoins && late > expected / 100;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "room_load: %s\n", error.what());
    return 1;
}
