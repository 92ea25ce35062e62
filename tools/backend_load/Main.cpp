#include "services/backend/storage/Database.h"
#include "services/sockets/SocketLimit.h"
#include "tools/backend_load/Crowd.h"
#include "tools/servers/Delays.h"
#include "tools/servers/ServerProcess.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <thread>

#include <unistd.h>

namespace
{

constexpr const char* Help =
    "Usage: backend_load [USERS [SECONDS [BOARD]]]\n"
    "\n"
    "Measures the backend that lies beside it, with 1000000 players on a leaderboard. The server gets two\n"
    "cores; from the others, each of 1000 users sends two requests a second for 20 seconds. A delay runs\n"
    "from when a request was due to its reply: 99 of 100 have to stay under 20 ms, unless BOARD is 0. Then\n"
    "the server is killed at work and started again, and must have kept all that it had acknowledged.\n";

constexpr int ServerCores = 2;

class DataFolder
{
public:
    DataFolder() : m_path(std::filesystem::temp_directory_path() / ("backend_load" + std::to_string(getpid())))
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

private:
    std::filesystem::path m_path;
};

} // namespace

int main(int count, char** arguments)
try
{
    const int users = count > 1 ? std::atoi(arguments[1]) : 1000;
    const int seconds = count > 2 ? std::atoi(arguments[2]) : 20;
    const int board = count > 3 ? std::atoi(arguments[3]) : 1'000'000;
    if (count > 4 || users <= 0 || seconds <= 0 || board < 0)
    {
        std::fputs(Help, stderr);
        return arguments[1] == std::string_view("--help") ? 0 : 2;
    }

    Sockets::RaiseLimit();
    const DataFolder data;
    if (board > 0)
    {
        Tools::ServerProcess server = data.StartServer(0);
        Crowd(data.Deployment(), 1).SignIn();
        server.Kill();
        data.FillLeaderboard(board);
    }
    Tools::ServerProcess server = data.StartServer(ServerCores);
    const int threadCount = std::clamp(int(std::thread::hardware_concurrency()) - ServerCores, 1, users);
    std::vector<std::unique_ptr<Crowd>> crowds;
    for (int i = 0; i < threadCount; ++i)
        crowds.push_back(
            std::make_unique<Crowd>(data.Deployment(), users * (i + 1) / threadCount - users * i / threadCount));
    const auto onAll = [&crowds](const auto& act)
    {
        std::vector<std::jthread> threads;
        for (const auto& crowd : crowds)
            threads.emplace_back([&act, &crowd] { act(*crowd); });
        return threads;
    };

    onAll([](Crowd& crowd) { crowd.SignIn(); });
    std::vector<std::jthread> playing = onAll([](Crowd& crowd) { crowd.Play(); });
    std::this_thread::sleep_for(std::chrono::seconds(seconds));
    const long memory = server.MemoryInKilobytes();
    server.Kill();
    playing.clear();

    const Tools::ServerProcess restarted = data.StartServer(0);
    std::atomic<int> losses = 0;
    onAll([&](Crowd& crowd) { losses += crowd.CountLosses(data.Deployment()); });

    std::vector<std::chrono::nanoseconds> delays;
    for (const auto& crowd : crowds)
        delays.insert(delays.end(), crowd->Delays().begin(), crowd->Delays().end());
    std::printf("requests   %zu/s of %d users\n", delays.size() / std::size_t(seconds), users);
    std::printf("delay      %s\n", Tools::DescribeDelays(delays).c_str());
    std::printf("memory     %.1f MB\n", double(memory) / 1024);
    std::printf("lost       the acknowledged states of %d users\n", losses.load());
    const bool isLate = board > 0 && (delays.empty() || Tools::Percentile(delays, 0.99) > Crowd::LongestDelay);
    if (isLate)
        std::fprintf(stderr, "backend_load: more than one of 100 requests took over 20 ms\n");
    return losses > 0 || isLate;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "backend_load: %s\n", error.what());
    return 1;
}
