#include "services/sockets/SocketLimit.h"
#include "tools/room_load/Attack.h"
#include "tools/room_load/Crowd.h"
#include "tools/room_load/Guessing.h"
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
    "Usage: room_load [--attack|--joins|--hoard] [ROOMS [SECONDS [CORES]]]\n"
    "       room_load --guess [SECONDS]\n"
    "\n"
    "Measures the room_server that lies beside it. The server gets 2 cores; from the others,\n"
    "8 players in each of 250 rooms send an input every 96 ms for 20 seconds. A delay runs\n"
    "from sending an input to hearing it. Newcomers meet in another room meanwhile, 8 at a time.\n"
    "With --attack a thousand other connections do their worst. With --joins they join random rooms\n"
    "without end, and with --hoard 20 addresses fill the memory with rooms of theirs: it fails when\n"
    "one input in a hundred needs more than 50 ms, or newcomers don't get in.\n"
    "With --guess one address tries codes of friends' rooms for 60 seconds, first with connections that\n"
    "stay, then with a new one for each code: it fails when it finds one of 100 rooms, which takes luck,\n"
    "or when friends don't meet.\n";

constexpr int UsualConnections = 256;
constexpr Crowd::Time LongestDelay = std::chrono::milliseconds(50);

constexpr std::pair<std::string_view, Attack::Kind> Attacks[] = {
    {"--attack", Attack::Kind::Everything}, {"--joins", Attack::Kind::RandomJoins}, {"--hoard", Attack::Kind::Hoard}};

// New players, one room full after another: how long each had to wait for the last of them.
struct Newcomers
{
    std::vector<Crowd::Time> m_waits{};
    int m_failures = 0;

    void Arrive(const std::string& address, int room, std::chrono::seconds duration)
    {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + duration;
        for (auto start = Clock::now(); start < end; start = Clock::now())
        {
            Crowd crowd(address, room, room + 1);
            if (crowd.Gather())
                m_waits.push_back(Clock::now() - start);
            else
                ++m_failures;
        }
    }
};

// Whether friends have met, and alone.
bool MeasureGuessing(std::chrono::seconds duration, bool comesAnew)
{
    const Tools::ServerProcess server("room_server", {"--port", "0"});
    const Guessing guessing = Guessing::Run(server.Place(), duration, comesAnew);
    std::printf("%s\n", comesAnew ? "connections that come anew for each code" : "connections that stay");
    std::printf("guesses    %zu\n", guessing.m_guesses);
    std::printf("found      %zu rooms\n", guessing.m_roomsFound);
    const auto tell = [](const char* who, const Guessing::Meetings& meetings)
    { std::printf("met        %d of %d %s\n", meetings.m_expected - meetings.m_missed, meetings.m_expected, who); };
    tell("friends elsewhere", guessing.m_elsewhere);
    tell("pairs at the guesser's address", guessing.m_neighbours);
    tell("players there with friends elsewhere", guessing.m_guests);
    return guessing.m_roomsFound == 0 &&
           guessing.m_elsewhere.m_missed + guessing.m_neighbours.m_missed + guessing.m_guests.m_missed == 0;
}

} // namespace

int main(int count, char** arguments)
try
{
    if (count > 1 && arguments[1] == std::string_view("--guess"))
    {
        const std::chrono::seconds duration(count > 2 ? std::max(std::atoi(arguments[2]), 20) : 60);
        const bool isWell = MeasureGuessing(duration, false);
        return !MeasureGuessing(duration, true) || !isWell;
    }
    std::optional<Attack::Kind> attackKind;
    for (const auto& [name, kind] : Attacks)
        if (count > 1 && arguments[1] == name)
            attackKind = kind;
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
    const int players = (rooms + 2) * Crowd::PlayersPerRoom; // The last newcomers may still be there.
    const std::string connections = std::to_string(std::max(players, UsualConnections));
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
    Newcomers newcomers;
    std::jthread arriving([&] { newcomers.Arrive(address, rooms, std::chrono::seconds(seconds)); });
    onAll([seconds](Crowd& crowd) { crowd.Play(std::chrono::seconds(seconds)); });
    arriving.join();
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
    if (!newcomers.m_waits.empty())
        std::printf("newcomers  %s\n", Tools::DescribeDelays(newcomers.m_waits).c_str());
    std::printf("           %d times they did not get in\n", newcomers.m_failures);
    std::printf("memory     %.1f MB\n", double(server.MemoryInKilobytes()) / 1024);
    std::printf("lost       %zu\n", expected - delays.size());
    const auto isLate = [](Crowd::Time delay) { return delay > LongestDelay; };
    const std::size_t late = std::size_t(std::ranges::count_if(delays, isLate)) + expected - delays.size();
    const bool areAllWell = late <= expected / 100 && newcomers.m_failures == 0;
    return attackKind && attackKind != Attack::Kind::Everything && !areAllWell;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "room_load: %s\n", error.what());
    return 1;
}
