#include "tools/hostile_peer/match/HostileMatch.h"

#include <cstdio>
#include <cstdlib>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

// Plays matches with somebody who wants to spoil them:
//
//     hostile_peer [SEED [COUNT [PROCESSES]]]
//
// Each seed is two matches in a row with the same people, and a process of its own, so that crashes and endless loops
// count as what they are. Prints a line for each time that an honest player was kept from playing, and for a single
// seed what the honest games log.

namespace
{

constexpr rlimit LongestRun{60, 60}; // Seconds of a processor: however busy the machine is.

bool Play(std::uint32_t seed, bool hasLog)
{
    HostileMatch match(seed, hasLog);
    const std::vector<std::string> complaints = match.Run();
    for (const std::string& complaint : complaints)
        std::printf("%u: %s\n", seed, complaint.c_str());
    if (!complaints.empty())
        std::printf("%u: the liars: %s\n", seed, match.Describe().c_str());
    std::fflush(stdout);
    return complaints.empty();
}

// True if they were matches to everybody's liking.
bool WaitForOne(std::map<pid_t, std::uint32_t>& running)
{
    int status = 0;
    const std::uint32_t seed = running.extract(wait(&status)).mapped();
    if (WIFSIGNALED(status))
        std::printf("%u: signal %d\n", seed, WTERMSIG(status));
    std::fflush(stdout);
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

} // namespace

int main(int count, char** arguments)
{
    const auto number = [&](int index, int otherwise)
    { return index < count ? std::atoi(arguments[index]) : otherwise; };
    const auto first = std::uint32_t(number(1, 1));
    const auto seeds = std::uint32_t(number(2, 1));
    const auto processes = std::size_t(number(3, 1));

    std::map<pid_t, std::uint32_t> running;
    std::uint32_t spoilt = 0;
    for (std::uint32_t seed = first; seed < first + seeds || !running.empty();)
    {
        if (running.size() == processes || seed == first + seeds)
        {
            spoilt += !WaitForOne(running);
            continue;
        }
        const pid_t process = fork();
        if (process == 0)
        {
            setrlimit(RLIMIT_CPU, &LongestRun);
            std::_Exit(Play(seed, seeds == 1) ? 0 : 1);
        }
        running.emplace(process, seed++);
    }
    std::printf("%u of %u seeds were spoilt\n", spoilt, seeds);
    return spoilt > 0;
}
