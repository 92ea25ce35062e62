#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

namespace
{

std::string Read(const std::string& path)
{
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

struct Told
{
    int m_exitCode;
    std::string m_account;
    std::string m_hashes;
};

Told Simulate(const std::string& options)
{
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("simulate");
    const std::string account = testing::TempDir() + "simulate_account";
    const std::string hashes = testing::TempDir() + "simulate_hashes";
    const std::string command = program + " " + options + " --hashes " + hashes + " > " + account + " 2>&1";
    const int status = std::system(command.c_str());
    return {WEXITSTATUS(status), Read(account), Read(hashes)};
}

} // namespace

TEST(Simulate, AllPeersSeeTheSameMatchAndItCanBeRepeated)
{
    const std::string options = "--players 4 --delay 120 --jitter 60 --levels 2 --fast";
    const Told told = Simulate(options);
    EXPECT_EQ(told.m_exitCode, 0);
    EXPECT_NE(told.m_account.find("Final standings"), std::string::npos) << told.m_account;

    std::map<int, std::set<std::string>> hashes;
    std::set<std::string> peers;
    std::istringstream lines(told.m_hashes);
    std::string peer;
    std::string hash;
    for (int frame = 0; lines >> peer >> frame >> hash;)
    {
        peers.insert(peer);
        hashes[frame].insert(hash);
    }
    EXPECT_EQ(peers.size(), 4U);
    EXPECT_GT(hashes.size(), 500U);
    for (const auto& [frame, different] : hashes)
        EXPECT_EQ(different.size(), 1U) << "frame " << frame;

    const Told again = Simulate(options);
    EXPECT_EQ(again.m_account, told.m_account);
    EXPECT_TRUE(again.m_hashes == told.m_hashes);
    EXPECT_NE(Simulate(options + " --seed 2").m_account, told.m_account);
}

TEST(Simulate, RefusesWhatItDoesNotUnderstand)
{
    for (const char* options : {"--players 9", "--players", "--mode chess", "--loud", "--fast --server localhost:1"})
    {
        const Told told = Simulate(options);
        EXPECT_EQ(told.m_exitCode, 2) << options;
        EXPECT_NE(told.m_account.find("Usage: simulate"), std::string::npos) << options;
    }
}
