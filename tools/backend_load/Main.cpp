#include "engine/text/ParseInteger.h"
#include "services/backend/storage/Database.h"
#include "services/sockets/SocketLimit.h"
#include "tools/backend_load/Crowd.h"
#include "tools/backend_load/Mob.h"
#include "tools/backend_load/Starts.h"
#include "tools/servers/Delays.h"
#include "tools/servers/ServerProcess.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <thread>

#include <unistd.h>

namespace
{

constexpr const char* Help =
    "Usage: backend_load [USERS [SECONDS [BOARD]]] [OPTION]...\n"
    "\n"
    "Measures the backend that lies beside it, with 1000000 players on a leaderboard. The server gets two\n"
    "cores; from the others, each of 1000 users sends two requests a second for 20 seconds. A delay runs\n"
    "from when a request was due to its reply: 99 of 100 have to stay under 20 ms, unless BOARD is 0. Then\n"
    "the server is killed at work and started again, and must have kept all that it had acknowledged.\n"
    "\n"
    "  --cores N      for the server (2)\n"
    "  --starts N     before that, N new players start the game within 5 seconds, through a proxy, and again as many\n"
    "                 directly: 99 of 100 have to be in within a second (0)\n"
    "  --backup N     copies the database N times meanwhile, and tries the last copy, too (0)\n"
    "  --seed N       for what attackers do (1)\n"
    "  --attack KIND  somebody at home does all they can to stop it, by one line. Afterwards they have the server\n"
    "                 to themselves, which shows by how much the database would grow in a day: 1 GB at most, or 2\n"
    "                 because of a whole IPv6 network.\n";

constexpr int Newcomers = 20;      // At a time, beside the users.
constexpr double MostGrowth = 1e9; // In a day, because of one line.

struct Options
{
    int m_users = 1000;
    int m_seconds = 20;
    int m_board = 1'000'000;
    int m_cores = 2;
    int m_starts = 0;
    int m_backups = 0;
    int m_seed = 1;
    const Mob::Kind* m_attack = nullptr;
};

bool Read(const std::vector<std::string_view>& arguments, Options& options)
{
    int* const numbers[] = {&options.m_users, &options.m_seconds, &options.m_board};
    const std::pair<std::string_view, int*> named[] = {
        {"--cores", &options.m_cores},
        {"--starts", &options.m_starts},
        {"--backup", &options.m_backups},
        {"--seed", &options.m_seed}};
    std::size_t read = 0;
    for (std::size_t i = 0; i < arguments.size(); ++i)
    {
        if (arguments[i] == "--attack" && i + 1 < arguments.size())
        {
            const auto kind = std::ranges::find(Mob::AllKinds(), arguments[++i], &Mob::Kind::m_name);
            if (kind == Mob::AllKinds().end())
                return false;
            options.m_attack = &*kind;
            continue;
        }
        const auto found = std::ranges::find(named, arguments[i], &std::pair<std::string_view, int*>::first);
        int* const target = found != std::end(named) ? found->second : read < 3 ? numbers[read++] : nullptr;
        i += found != std::end(named);
        const auto number = i < arguments.size() ? Engine::ParseInteger<int>(arguments[i]) : std::nullopt;
        if (!target || !number || *number < 0)
            return false;
        *target = *number;
    }
    return options.m_users > 0 && options.m_seconds > 0 && options.m_cores > 0;
}

class DataFolder
{
public:
    explicit DataFolder(const std::string& name)
        : m_path(std::filesystem::temp_directory_path() / (name + std::to_string(getpid())))
    {
        std::filesystem::remove_all(m_path);
    }
    ~DataFolder() { std::filesystem::remove_all(m_path); }

    Tools::ServerProcess StartServer(int cores) const { return {"backend", {"--port", "0", "--data", m_path}, cores}; }
    Orvane::Deployment Deployment() const { return Orvane::Deployment::Read(m_path / "deployment.json"); }

    // Beside somebody who is there already.
    void FillLeaderboard(int players) const
    {
        Backend::Database database(m_path / "backend.sqlite");
        database.Execute(
            "INSERT INTO users (first_seen, last_seen) WITH RECURSIVE numbers(number) AS "
            "(VALUES (1) UNION ALL SELECT number + 1 FROM numbers) SELECT 0, 0 FROM numbers LIMIT ?",
            players);
        database.Execute(
            "INSERT INTO ranked_scores (board, season, partition, user, negative_score, since, metadata) "
            "SELECT board, season, partition, id, -abs(random() % ?), since, '' "
            "FROM (SELECT * FROM ranked_scores LIMIT 1) JOIN users ON id <> user",
            Crowd::HighestScore);
    }

    // In bytes, without what is free for the next.
    std::int64_t Size() const
    {
        return *Backend::Database(m_path / "backend.sqlite", Backend::Database::Use::Read)
                    .Find<std::int64_t>("SELECT (page_count - freelist_count) * page_size "
                                        "FROM pragma_page_count, pragma_freelist_count, pragma_page_size");
    }

    // As the back-end's help says.
    void BackUp(const DataFolder& copy) const
    {
        std::filesystem::remove_all(copy.m_path);
        std::filesystem::create_directories(copy.m_path);
        for (const char* file : {"deployment.json", "login.key"})
            std::filesystem::copy(m_path / file, copy.m_path / file);
        Backend::Database(m_path / "backend.sqlite")
            .Execute("VACUUM INTO ?", (copy.m_path / "backend.sqlite").string());
    }

private:
    std::filesystem::path m_path;
};

using Crowds = std::vector<std::unique_ptr<Crowd>>;

std::vector<std::jthread> OnAll(const Crowds& crowds, const std::function<void(Crowd& crowd)>& act)
{
    std::vector<std::jthread> threads;
    for (const auto& crowd : crowds)
        threads.emplace_back([act, &crowd] { act(*crowd); });
    return threads;
}

int CountLosses(const Crowds& crowds, const DataFolder& data, bool sinceMark)
{
    const Tools::ServerProcess server = data.StartServer(0);
    std::atomic<int> losses = 0;
    OnAll(crowds, [&](Crowd& crowd) { losses += crowd.CountLosses(data.Deployment(), sinceMark); });
    return losses;
}

// By how many bytes in the first day. They go on until what they had saved up is gone, or nothing stops them.
double MeasureGrowth(const Options& options, const DataFolder& data)
{
    constexpr std::chrono::seconds Round(10);

    const Tools::ServerProcess server = data.StartServer(options.m_cores);
    Mob mob(data.Deployment(), *options.m_attack, std::uint32_t(options.m_seed));
    const auto longest = Crowd::Clock::now() + 10 * std::chrono::seconds(options.m_seconds);
    const std::int64_t first = data.Size();
    for (std::int64_t before = first;;)
    {
        mob.Rage(Round);
        const std::int64_t size = data.Size();
        const double growth =
            double(size - first + (size - std::exchange(before, size)) * (std::chrono::days(1) / Round));
        if (growth <= MostGrowth * options.m_attack->m_lines || Crowd::Clock::now() > longest)
            return growth;
    }
}

// False when one in a hundred took too long.
bool Report(const char* whose, const std::vector<std::chrono::nanoseconds>& delays, std::chrono::nanoseconds longest)
{
    std::printf("%-10s %s\n", whose, delays.empty() ? "no reply" : Tools::DescribeDelays(delays).c_str());
    std::fflush(stdout);
    return !delays.empty() && Tools::Percentile(delays, 0.99) <= longest;
}

} // namespace

int main(int count, char** arguments)
try
{
    Options options;
    if (!Read({arguments + 1, arguments + count}, options))
    {
        std::fputs(Help, stderr);
        for (const Mob::Kind& kind : Mob::AllKinds())
            std::fprintf(stderr, "      %-10s %s\n", kind.m_name, kind.m_meaning);
        return arguments[1] == std::string_view("--help") ? 0 : 2;
    }

    Sockets::RaiseLimit();
    const DataFolder data("backend_load");
    const DataFolder copy("backend_copy");
    if (options.m_board > 0)
    {
        Tools::ServerProcess server = data.StartServer(0);
        Crowd(data.Deployment(), 1).SignIn();
        server.Kill();
        data.FillLeaderboard(options.m_board);
    }
    Tools::ServerProcess server = data.StartServer(options.m_cores);
    const int takenCores = options.m_cores + int(options.m_attack != nullptr); // Attackers never rest.
    const int threadCount = std::clamp(int(std::thread::hardware_concurrency()) - takenCores, 1, options.m_users);
    bool areStartsLate = false;
    if (options.m_starts > 0)
        for (const auto& [whose, way] : {std::pair("starts", Starts::Way::ByProxy), {"directly", Starts::Way::Direct}})
            areStartsLate |= !Report(
                whose, Starts::Measure(data.Deployment(), way, options.m_starts, threadCount), Starts::LongestDelay);
    if (areStartsLate)
        std::fprintf(stderr, "backend_load: more than one of 100 players took over a second to start the game\n");
    Crowds crowds;
    for (int i = 0; i < threadCount; ++i)
        crowds.push_back(std::make_unique<Crowd>(
            data.Deployment(), options.m_users * (i + 1) / threadCount - options.m_users * i / threadCount));
    Crowd newcomers(data.Deployment(), Newcomers);
    std::optional<Mob> mob;
    if (options.m_attack)
        mob.emplace(data.Deployment(), *options.m_attack, std::uint32_t(options.m_seed));

    OnAll(crowds, [](Crowd& crowd) { crowd.SignIn(); });
    const double workBefore = server.SecondsOfWork();
    const auto end = Crowd::Clock::now() + std::chrono::seconds(options.m_seconds);
    std::vector<std::jthread> busy = OnAll(crowds, [](Crowd& crowd) { crowd.Play(); });
    busy.emplace_back([&] { newcomers.Arrive(); });
    if (mob)
        busy.emplace_back([&] { mob->Rage(std::chrono::seconds(options.m_seconds)); });
    for (int i = 0; i < options.m_backups; ++i)
    {
        for (const auto& crowd : crowds)
            crowd->Mark();
        data.BackUp(copy);
    }
    std::this_thread::sleep_until(end);
    const long memory = server.MemoryInKilobytes();
    const double work = server.SecondsOfWork() - workBefore;
    server.Kill();
    for (const auto& crowd : crowds)
        crowd->End();
    newcomers.End();
    busy.clear();

    std::vector<std::chrono::nanoseconds> delays;
    for (const auto& crowd : crowds)
        delays.insert(delays.end(), crowd->Delays().begin(), crowd->Delays().end());
    std::printf("requests   %zu/s of %d users\n", delays.size() / std::size_t(options.m_seconds), options.m_users);
    const bool areUsersLate = !Report("delay", delays, Crowd::LongestDelay);
    const bool areNewcomersLate = !Report("newcomers", newcomers.Delays(), Crowd::LongestDelay);
    std::printf("work       %.0f%% of %d cores\n", 100 * work / options.m_seconds / options.m_cores, options.m_cores);
    std::printf("memory     %.1f MB\n", double(memory) / 1024);

    const int losses = CountLosses(crowds, data, false);
    const int lossesOfCopy = options.m_backups > 0 ? CountLosses(crowds, copy, true) : 0;
    std::printf("lost       the acknowledged states of %d users\n", losses);
    if (options.m_backups > 0)
        std::printf("backup     lacks the states of %d users\n", lossesOfCopy);

    if (mob)
        std::printf("attackers  %lld answers/s\n", static_cast<long long>(mob->Answers() / options.m_seconds));
    if (options.m_board == 0)
        return areStartsLate || losses + lossesOfCopy > 0;

    std::fflush(stdout);
    const double growth = mob ? MeasureGrowth(options, data) : 0;
    if (mob)
        std::printf("growth     %.0f MB a day\n", growth / 1e6);
    if (areUsersLate || areNewcomersLate)
        std::fprintf(stderr, "backend_load: more than one of 100 requests took over 20 ms\n");
    return areStartsLate || losses + lossesOfCopy > 0 || areUsersLate || areNewcomersLate ||
           (mob && growth > MostGrowth * options.m_attack->m_lines);
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "backend_load: %s\n", error.what());
    return 1;
}
