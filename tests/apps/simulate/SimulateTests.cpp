/*
 * Runs the program "simulate" that lies beside the test's own executable and judges it by its exit
 * code, by what it prints and by the frame hashes it writes. Simulate does one run and gathers
 * those three; Compare boils the hashes down to how many frames peers have in common and how many
 * of these differ. The tests use them to check equal and repeatable matches, bad links, the
 * balance of skills, changed settings and refused options.
 */
#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <numeric>
#include <random>
#include <set>
#include <sstream>

#include <gtest/gtest.h>
#include <unistd.h>

namespace
{

// A file that cannot be opened gives an empty string: nothing is inserted, and only the fail bit
// of the text stream is set.
std::string Read(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

struct Told
{
    // 124 when the timeout command had to end the run.
    int m_exitCode;
    std::string m_account;
    std::string m_hashes;
};

Told Simulate(const std::string& options)
{
    // Found through the running executable, so the working directory does not matter.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("simulate");
    const std::string own =
        testing::TempDir() + "simulate" + std::to_string(getpid()); // Others may run these tests too.
    const std::string account = own + "account";
    const std::string hashes = own + "hashes";
    // The order matters: 2>&1 has to follow the redirection to the account, or errors would go to
    // the old standard output.
    const std::string command =
        "timeout 300 " + program + " " + options + " --hashes " + hashes + " > " + account + " 2>&1";
    const int status = std::system(command.c_str());
    // Both files are read before they are removed below. A run refused before it wrote hashes
    // leaves m_hashes empty.
    const Told told{WEXITSTATUS(status), Read(account), Read(hashes)};
    std::filesystem::remove(account);
    std::filesystem::remove(hashes);
    return told;
}

struct Comparison
{
    std::size_t m_peers = 0;
    std::size_t m_compared = 0; // Frames of one peer with another's.
    std::size_t m_differing = 0;
};

// Holds every later hash of a frame against the first one told. The lines "a 1 5 x", "b 1 5 x" and
// "c 1 5 y" give 3 peers, 2 compared and 1 differing.
Comparison Compare(const std::string& hashes)
{
    std::map<std::string, std::string> frames; // The first hash of each, by session and number.
    std::set<std::string> peers;
    Comparison comparison;
    std::istringstream lines(hashes);
    std::string peer;
    std::string session;
    std::string frame;
    std::string hash;
    while (lines >> peer >> session >> frame >> hash)
    {
        peers.insert(peer);
        // try_emplace leaves an existing entry alone, so entry->second stays the first hash; a
        // first line equals itself and adds to neither count.
        const auto [entry, isFirst] = frames.try_emplace(session + ' ' + frame, hash);
        comparison.m_compared += !isFirst;
        comparison.m_differing += entry->second != hash;
    }
    comparison.m_peers = peers.size();
    return comparison;
}

} // namespace

TEST(Simulate, AllPeersSeeTheSameMatchAndItCanBeRepeated)
{
    const std::string options = "--players 4 --delay 120 --jitter 60 --levels 2 --fast";
    const Told told = Simulate(options);
    EXPECT_EQ(told.m_exitCode, 0);
    EXPECT_NE(told.m_account.find("Final standings"), std::string::npos) << told.m_account;

    const Comparison comparison = Compare(told.m_hashes);
    EXPECT_EQ(comparison.m_peers, 4U);
    // Without this, a run that wrote no hashes would pass the next check with nothing compared.
    EXPECT_GT(comparison.m_compared, 500U);
    EXPECT_EQ(comparison.m_differing, 0U);

    const Told again = Simulate(options);
    EXPECT_EQ(again.m_account, told.m_account);
    EXPECT_TRUE(again.m_hashes == told.m_hashes);
    EXPECT_NE(Simulate(options + " --seed 2").m_account, told.m_account);
}

// With SIMULATED_MATCHES=200, say, it tries as many as that.
TEST(Simulate, BadLinksNeitherSplitAMatchNorHoldItUpForEver)
{
    // Unset, it is 3 matches of two levels. Text that is no number counts as 0, and then the check
    // after the loop fails.
    const char* wanted = std::getenv("SIMULATED_MATCHES");
    const int matches = wanted ? std::atoi(wanted) : 3;
    std::random_device device;
    const auto between = [&device](int least, int most)
    { return std::to_string(std::uniform_int_distribution(least, most)(device)); };
    std::size_t compared = 0;
    int toldToTheEnd = 0;
    for (int i = 0; i < matches; ++i)
    {
        const std::string options = "--fast --players " + between(3, 8) + " --delay " + between(100, 500) +
                                    " --jitter " + between(0, 300) + " --trouble --seed " + between(1, 1'000'000) +
                                    (wanted ? "" : " --levels 2");
        // The options, seed included, are drawn anew on each run; a failure shows them, so that
        // match can be run again.
        SCOPED_TRACE(options);
        const Told told = Simulate(options);
        const Comparison comparison = Compare(told.m_hashes);
        EXPECT_EQ(comparison.m_differing, 0U);
        // A match may break off, but then the account has to say that somebody is out. One that
        // hangs is stopped by the timeout and fails here unless it says so.
        EXPECT_TRUE(told.m_exitCode == 0 || told.m_account.find("is out of it") != std::string::npos)
            << told.m_exitCode;
        compared += comparison.m_compared;
        toldToTheEnd += told.m_exitCode == 0;
    }
    EXPECT_GT(compared, 0U);
    std::printf("%d of %d matches told to their end, %zu frames compared\n", toldToTheEnd, matches, compared);
}

// The shipped balance: somebody who starts has a chance, and practice pays.
TEST(Simulate, BeginnersHavePointsAndGoodPlayersMostlyWin)
{
    struct Shares // Of 100 matches.
    {
        double m_won = 0;
        double m_withPoints = 0;
    };
    const auto play = [](const std::string& skill)
    {
        constexpr int Places = 8;
        const Told told = Simulate("--players 1 --fast --matches 12 --skill " + skill);
        // If the skill is not found, min turns npos into the size, so substr gives an empty row
        // and does not throw. All shares then stay 0 and the check of their sum fails.
        std::istringstream row(told.m_account.substr(std::min(told.m_account.find(skill), told.m_account.size())));
        std::string word;
        row >> word;
        std::array<double, Places> matches{};
        for (double& share : matches)
            row >> share;
        Shares shares{.m_won = matches.front()};
        // The number that follows the eight places in the row.
        row >> shares.m_withPoints;
        EXPECT_NEAR(std::accumulate(matches.begin(), matches.end(), 0.0), 100, 1) << told.m_account;
        return shares;
    };
    EXPECT_GE(play("beginner").m_withPoints, 66);
    EXPECT_GE(play("good").m_won, 50);
}

TEST(Simulate, TriesOtherSettings)
{
    const Told told = Simulate("--fast --try best_of_levels_to_play=1");
    EXPECT_EQ(told.m_exitCode, 0);
    EXPECT_NE(told.m_account.find("Level 1"), std::string::npos) << told.m_account;
    EXPECT_EQ(told.m_account.find("Level 2"), std::string::npos);
    // This ends with 1, not with the 2 that goes with the usage text.
    EXPECT_EQ(Simulate("--fast --try gravity=1").m_exitCode, 1);
}

TEST(Simulate, RefusesWhatItDoesNotUnderstand)
{
    for (const char* options :
         {"--players 9", "--players", "--mode chess", "--loud", "--fast --server localhost:1", "--skill perfect",
          "--try bot_delay_nuf"})
    {
        const Told told = Simulate(options);
        EXPECT_EQ(told.m_exitCode, 2) << options;
        EXPECT_NE(told.m_account.find("Usage: simulate"), std::string::npos) << options;
    }
    // These options are well formed but name something that is not there, so the code is 1 and the
    // message is the whole output.
    for (const auto& [course, missing] :
         {std::pair("ENV_BOG_01/LEVELS_STRIP_01", "environment ENV_BOG_01"),
          std::pair("ENV_BEACH_01/LEVELS_BOG_01", "level LEVELS_BOG_01"),
          std::pair("ENV_BEACH_01/LEVELS_STRIP_01.99", "level LEVELS_STRIP_01.99")})
    {
        const Told told = Simulate(std::string("--fast --course ") + course);
        EXPECT_EQ(told.m_exitCode, 1);
        EXPECT_EQ(told.m_account, std::string("simulate: there is no ") + missing + "\n");
    }
}
