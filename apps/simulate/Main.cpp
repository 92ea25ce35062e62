#include "apps/simulate/MatchReport.h"
#include "apps/simulate/RecordedPlayer.h"
#include "apps/simulate/SimulateOptions.h"
#include "apps/simulate/StateHashes.h"
#include "engine/time/ClockSource.h"
#include "game/bots/BotController.h"
#include "game/followers/LeaderboardManager.h"
#include "game/match/GameModeManager.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/start/RiroGame.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/DelayedLink.h"
#include "services/rooms/transport/TcpLink.h"

#include <cstdio>
#include <fstream>
#include <random>
#include <thread>

using namespace Game;

namespace
{

constexpr std::chrono::milliseconds FrameLength{16};
constexpr const char* Names[SimulateOptions::MaxPlayers] = {"Ann", "Bob", "Cleo", "Dan", "Eve", "Finn", "Gwen", "Hal"};

// The rooms, and the time that passes in them.
class World
{
public:
    explicit World(const SimulateOptions& options) : m_options(options), m_random(options.m_seed)
    {
        for (Network& network : m_networks)
            network.m_conditions = {options.m_delay, options.m_jitter};
    }

    // None for the machine's own.
    std::shared_ptr<const Engine::ClockSource> Clock() const { return IsLocal() ? m_virtualClock : nullptr; }

    Rooms::Connector Connect(int player)
    {
        const Rooms::Connector connector =
            IsLocal() ? Rooms::Connector([this](const std::string&) { return m_rooms.Open(); })
                      : [server = m_options.m_server](const std::string&) { return Rooms::OpenTcpLink(server); };
        const Engine::ClockSource& clock =
            IsLocal() ? static_cast<const Engine::ClockSource&>(*m_virtualClock) : m_machineClock;
        return Rooms::WithConditions(
            connector, m_networks[std::size_t(player)].m_conditions, clock, m_options.m_seed + std::uint32_t(player));
    }

    // A new match draws its chances from how long its first device has run.
    void Wait(std::chrono::milliseconds time) { m_virtualClock->Advance(time); }

    void NextFrame()
    {
        m_virtualClock->Advance(FrameLength);
        m_rooms.Update();
        m_due += FrameLength;
        if (!m_options.m_isFast)
            std::this_thread::sleep_until(m_due);
    }

    // Something that comes to pass every so many seconds.
    bool Happens(int seconds) { return m_random() % unsigned(seconds * 1000 / FrameLength.count()) == 0; }

    void TroubleNetworks()
    {
        for (Network& network : m_networks)
            Trouble(network);
    }

private:
    struct Network
    {
        Rooms::LinkConditions m_conditions{};
        int m_framesDown = 0;
    };

    bool IsLocal() const { return m_options.m_server.empty(); }

    // What is sent once more after a loss comes a moment later, and holds up all behind it.
    void Trouble(Network& network)
    {
        constexpr int MostOfAMoment = 30; // Frames.
        constexpr int MostOfAFailure = 300;

        if (network.m_framesDown > 0)
            --network.m_framesDown;
        else if (Happens(3))
            network.m_framesDown = int(m_random() % MostOfAMoment);
        else if (Happens(60))
            network.m_framesDown = int(m_random() % MostOfAFailure);
        network.m_conditions.m_isDown = network.m_framesDown > 0;
    }

    const SimulateOptions& m_options;
    std::mt19937 m_random;
    std::array<Network, SimulateOptions::MaxPlayers> m_networks;
    std::shared_ptr<Engine::VirtualClockSource> m_virtualClock = std::make_shared<Engine::VirtualClockSource>();
    Engine::SystemClockSource m_machineClock;
    Rooms::LocalServer m_rooms{*m_virtualClock};
    std::chrono::steady_clock::time_point m_due = std::chrono::steady_clock::now();
};

// A device with a player, who plays from recordings unless a skill is given.
class Player
{
public:
    Player(
        World& world, std::int64_t userId, std::string alias, int index, std::uint64_t seed,
        const std::optional<Skill>& skill, std::filesystem::path dataFolder, StateHashes::Listener hashes)
        : m_game(
              {.m_userId = PlayerId(userId),
               .m_alias = std::move(alias),
               .m_clock = world.Clock(),
               .m_dataFolder = std::move(dataFolder),
               .m_randomSeed = seed},
              world.Connect(index)),
          m_player(m_game.Simulation(), *m_game.Application().Do([] { return BotController::Instance(); })),
          m_hashes(*m_game.Application().Do([] { return RealtimeManager::Instance(); }), std::move(hashes))
    {
        if (skill)
            m_aimingPlayer.emplace(m_game.Simulation(), *skill, seed);
        m_game.Start();
        m_game.Application().Do(
            [this]
            {
                m_game.Simulation().Session()->StartRecordingSession(m_hashes);
                ToyRoomController::Instance().OnLoadMenu().Add([this](bool) { m_isOut = true; });
            });
    }

    RiroGame& Game() { return m_game; }
    bool IsOut() const { return m_isOut; } // Of the match, for good.
    void Leave()
    {
        m_game.Application().Do([] { ToyRoomController::Instance().SilentDisconnect(); });
        m_isOut = true;
    }

    void NextFrame()
    {
        m_game.Application().Do([this] { m_aimingPlayer ? m_aimingPlayer->Update() : m_player.Update(); });
        m_game.Application().Step();
    }

private:
    RiroGame m_game;
    RecordedPlayer m_player;
    std::optional<AimingPlayer> m_aimingPlayer;
    StateHashes m_hashes;
    bool m_isOut = false;
};

class ToldMatch
{
public:
    // Hashes go to the file if it is open.
    ToldMatch(const SimulateOptions& options, std::ofstream& hashFile)
        : m_options(options),
          m_world(options),
          m_hashFile(hashFile)
    {
    }

    bool Run()
    {
        for (int i = 0; i < m_options.m_players; ++i)
            if (!Join(i))
                return false;
        m_isComplete = true;
        if (m_options.m_server.empty())
            SkipLobbyOfFriends();

        Player& teller = *m_players.front();
        Engine::Application& first = teller.Game().Application();
        MatchReport report(
            teller.Game().Simulation(),
            [this](std::string_view line)
            {
                if (m_options.m_matches == 0)
                    Print(line);
            });
        for (int toSettle = FramesToSettle; toSettle > 0; toSettle -= HasEnded())
        {
            NextFrame();
            first.Do([&] { report.Update(); });
            if (teller.IsOut() && !HasEnded())
            {
                std::fprintf(stderr, "%s, who tells the match, is out of it\n", Names[0]);
                return false;
            }
        }
        first.Do([&] { report.WriteFinalStandings(); });
        return m_hashFile.good();
    }

    // The first player's, as they see the standings at the end.
    struct Result
    {
        int m_place;
        int m_points;
    };
    Result GetResult() const
    {
        return m_players.front()->Game().Application().Do(
            []
            {
                const LeaderboardManager& standings = *LeaderboardManager::Instance();
                const PlayerId player(FirstUserId);
                const LeaderboardEntry* entry = standings.GetUserLeaderboardEntry(player);
                return Result{
                    standings.GetUserPlacing(player, LeaderboardManager::ByTotalPoints),
                    entry ? entry->m_currentPoints : 0};
            });
    }

private:
    static constexpr int LevelsWithoutEnd = 5;
    static constexpr int FramesToSettle = 200; // Until the last goals are final.
    static constexpr std::int64_t FirstUserId = 100;

    static void Print(std::string_view line)
    {
        std::printf("%.*s\n", int(line.size()), line.data());
        std::fflush(stdout);
    }

    bool Join(int index)
    {
        std::int64_t userId = FirstUserId + index;
        std::string alias = Names[index];
        if (!m_options.m_server.empty()) // Strangers there may not have the same.
        {
            userId = FirstUserId + std::random_device()() / 2;
            alias += Engine::Format(" {0}", userId % 1000);
        }
        Player& player = *m_players.emplace_back(std::make_unique<Player>(
            m_world, userId, std::move(alias), index,
            m_options.m_seed * std::uint64_t(SimulateOptions::MaxPlayers) + std::uint64_t(index),
            index == 0 ? m_options.m_skill : std::nullopt,
            m_options.m_dataFolder.empty() ? "" : std::filesystem::path(m_options.m_dataFolder) / Names[index],
            [this, index](const std::string& session, Frame frame, std::uint64_t hash)
            {
                if (m_hashFile.is_open())
                    m_hashFile << Engine::Format("{0} {1} {2} {3:X16}\n", Names[index], session, frame, hash);
            }));
        if (index == 0)
            m_world.Wait(std::chrono::milliseconds(m_options.m_seed));
        const Engine::Task<bool> joining = player.Game().JoinRoom(m_options.m_mode);
        while (!joining.IsComplete())
            NextFrame();
        if (!joining.Result())
            std::fprintf(stderr, "%s found no room\n", Names[index]);
        return joining.Result();
    }

    // It would wait minutes for others, who can't come.
    void SkipLobbyOfFriends()
    {
        if (m_options.m_mode != Game::GameMode::FriendsBestOf)
            return;
        const auto isReady = [](const auto& player)
        { return player->Game().Simulation().Session()->IsSynced() || player->IsOut(); };
        while (!std::ranges::all_of(m_players, isReady))
            NextFrame();
        for (const auto& player : m_players) // Only the host's counts.
            player->Game().Application().Do(
                [&] { player->Game().Simulation().QueueHostEvent({.m_type = HostEventInput::EventType::SkipLobby}); });
    }

    void NextFrame()
    {
        m_world.NextFrame();
        if (m_options.m_hasTrouble && m_isComplete)
            MakeTrouble();
        for (const auto& player : m_players)
            player->NextFrame();
    }

    void MakeTrouble()
    {
        m_world.TroubleNetworks();
        for (const auto& player : m_players)
            if (player != m_players.front() && m_world.Happens(120))
                player->Leave();
    }

    bool HasEnded()
    {
        const RIROSimulation& simulation = m_players.front()->Game().Simulation();
        const GameState& state = simulation.State();
        const int inMode = m_players.front()->Game().Application().Do(
            [&] { return GameModeManager::Instance()->LevelsToPlay(state); });
        const int wanted = m_options.m_levels > 0 ? m_options.m_levels : inMode > 0 ? inMode : LevelsWithoutEnd;
        const int levels = inMode > 0 ? std::min(wanted, inMode) : wanted; // A mode ends when it does.
        return state.m_phase == GamePhase::Results && state.m_totalCompletedLevels + 1 >= levels;
    }

    const SimulateOptions& m_options;
    World m_world;
    std::ofstream& m_hashFile;
    std::vector<std::unique_ptr<Player>> m_players;
    bool m_isComplete = false; // All players are in.
};

bool TellPlaces(SimulateOptions options, std::ofstream& hashFile)
{
    std::array<int, SimulateOptions::MaxPlayers> places{};
    int withPoints = 0;
    for (int i = 0; i < options.m_matches; ++i, ++options.m_seed)
    {
        ToldMatch match(options, hashFile);
        if (!match.Run())
            return false;
        const ToldMatch::Result result = match.GetResult();
        ++places.at(std::size_t(result.m_place - 1));
        withPoints += result.m_points > 0;
    }
    std::printf("Place   ");
    for (std::size_t place = 1; place <= places.size(); ++place)
        std::printf("%5zu", place);
    std::printf("\nMatches ");
    for (const int matches : places)
        std::printf("%5d", matches);
    std::printf("\nWith points in %d of %d\n", withPoints, options.m_matches);
    return true;
}

} // namespace

int main(int count, char** arguments)
try
{
    std::string error;
    const auto options = SimulateOptions::Read(std::span(arguments + 1, std::size_t(count - 1)), error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n\n%s", error.c_str(), SimulateOptions::Help);
        return 2;
    }
    if (options->m_wantsHelp)
        return std::fputs(SimulateOptions::Help, stdout) < 0;
    std::ofstream hashFile;
    if (!options->m_hashFile.empty())
        hashFile.open(options->m_hashFile);
    if (!hashFile)
        throw std::runtime_error("can't write " + options->m_hashFile);
    const bool isPlayed = options->m_matches > 0 ? TellPlaces(*options, hashFile) : ToldMatch(*options, hashFile).Run();
    return isPlayed ? 0 : 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "simulate: %s\n", error.what());
    return 1;
}
