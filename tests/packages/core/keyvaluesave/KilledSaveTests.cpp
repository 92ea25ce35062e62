/*
 * Checks that a process killed at a random moment leaves a save with the values of one Save call.
 * A child fills and saves without end, while the parent waits for a save, kills the child after a
 * random delay and reads the file. A counter in shared memory tells the parent what to expect.
 * Both tests run KillAndCheck, the second without file exchange.
 */
#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"
#include "tests/support/FileExchange.h"

#include <atomic>
#include <random>

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Core;

namespace
{

constexpr int KeyCount = 50;
constexpr std::uint16_t ChunkCount = 2;

std::string KeyName(int key)
{
    return "key" + std::to_string(key);
}

void Fill(KeyValueSave& save, int value)
{
    for (std::uint16_t chunk = 0; chunk < ChunkCount; ++chunk)
        for (int key = 0; key < KeyCount; ++key)
            save.SetInt(KeyName(key), value, chunk);
}

// The one value that all keys have, or -1.
int CommonValue(KeyValueSave& save)
{
    // The children write values from 1 upwards, so -1 can't be a real one and 0 means that nothing
    // was saved.
    const int value = save.GetInt(KeyName(0), 0);
    for (std::uint16_t chunk = 0; chunk < ChunkCount; ++chunk)
        for (int key = 0; key < KeyCount; ++key)
            if (save.GetInt(KeyName(key), 0, chunk) != value)
                return -1;
    return value;
}

void KillAndCheck()
{
    constexpr int Kills = 100;
    constexpr int LongestDelay = 2000; // Microseconds: a few saves.

    Engine::Context application;
    Engine::Context::Scope current(application);
    Engine::ConsoleCapture console;
    // A fork copies only the calling thread, so the child would have no workers to do the saving.
    Engine::Workers::Current().SetInline(true);
    std::string folder = std::filesystem::temp_directory_path() / "riro-killed-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    const auto open = [&] { return KeyValueSave(std::make_unique<KeyValueSaveFileStream>("Test", folder)); };

    // How far the child came, in memory that it shares with this process.
    void* memory = mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(memory, MAP_FAILED);
    std::atomic<int>& saved = *new (memory) std::atomic<int>(0);

    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::minstd_rand random(seed);
    for (int kill = 0; kill < Kills; ++kill)
    {
        const int before = saved;
        const pid_t child = fork();
        if (child == 0)
        {
            KeyValueSave save = open();
            while (true)
            {
                Fill(save, saved + 1);
                save.Save();
                ++saved;
            }
        }
        // Waits for at least one complete save of this child. A child that ends by itself fails
        // the test instead of keeping the loop waiting.
        for (; saved == before; usleep(100))
            ASSERT_EQ(waitpid(child, nullptr, WNOHANG), 0) << "The child ended by itself";
        usleep(std::uniform_int_distribution<useconds_t>(0, LongestDelay)(random));
        ::kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        KeyValueSave save = open();
        const int found = CommonValue(save);
        // The child may die between Save and the increment: with the counter at 7, the file holds
        // 7 or already 8. The counter then takes the value found, from which the next child goes
        // on.
        ASSERT_TRUE(found == saved || found == saved + 1) << found << " after " << saved;
        saved = found;
    }
    munmap(memory, sizeof(saved));
    std::filesystem::remove_all(folder);
}

} // namespace

TEST(KilledSaveTest, LeavesTheOldOrTheNewSave)
{
    KillAndCheck();
}

TEST(KilledSaveTest, DoesSoWhereFilesCantBeExchanged)
{
    Tests::WithoutFileExchange(KillAndCheck);
}
