/*
 * Draws one change for each seed, publishes it and plays the game with it. If Publish finds
 * faults, each has to name one of the change's clues and the test ends there; otherwise a Visit is
 * made for each version from PhonesFor. A Visit joins a back end, rooms and a phone on one virtual
 * clock, and Play runs a script on it while an AimingPlayer plays. Errors gather in m_faults, and
 * an empty text from Play means that all went well.
 */
#include "apps/simulate/aiming/AimingPlayer.h"
#include "engine/diagnostics/Console.h"
#include "engine/scenes/Assets.h"
#include "game/economy/Economy.h"
#include "game/followers/LeaderboardManager.h"
#include "game/screens/start/GameOnPhone.h"
#include "packages/script/Player.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/services/backend/TestBackEnd.h"
#include "tests/support/Seeds.h"
#include "tests/tools/designer/Designer.h"
#include "tools/balancing/editor/BalancingFile.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Tools
{

namespace
{

// Somebody who has played for a while finds what is published: buys coins and a chest, and plays a match to its end.
class Visit
{
private:
    template<class F>
    auto Do(F&& action)
    {
        return m_device.m_game.Application().Do(std::forward<F>(action));
    }

public:
    // The phone has that version of the application, which was released with content of its own.
    Visit(const std::filesystem::path& published, const std::string& version, const std::filesystem::path& released)
        : m_backEnd(*m_clock, published),
          m_device(
              {.m_clock = m_clock,
               .m_backEnd = m_backEnd.Deployment(),
               .m_alias = "Ann",
               .m_phone = {.m_priceList = published / "Phone/Shop.json"}},
              [this](const std::string&) { return m_rooms.Open(); })
    {
        m_backEnd.Serve(m_device.m_game.Application());
        Do(
            [&]
            {
                // Version, assets and console are set before Open below, so that the game opens
                // with them.
                Engine::Device::Current().m_applicationVersion = version;
                Engine::Assets::Current().SetSource(
                    std::make_shared<Engine::JoinedSource>(std::vector<std::shared_ptr<const Engine::AssetSource>>{
                        std::make_shared<Engine::FolderSource>(Engine::BuiltFolder() / "pictures"),
                        std::make_shared<Engine::FolderSource>(released)}));
                // An error that is only logged would go unnoticed, so it is kept for Play to give
                // back; other kinds of message are ignored.
                Engine::Console::Current().SetSink(
                    [this](Engine::MessageType type, std::string_view text, const Engine::Object*)
                    {
                        if (type == Engine::MessageType::Error || type == Engine::MessageType::Exception)
                            m_faults += "\n" + std::string(text);
                    });
            });
        Do([this] { m_device.m_game.Managers().m_economy.m_currency.AddCoins(100'000); });
        m_device.Open();
    }

    // Tells what went wrong.
    std::string Play()
    try
    {
        const std::string script = ReadText("tests/tools/designer/Visit.script");
        const Engine::Task<> playing =
            Do([&] { return Script::Play(Script::Read(script), [this] { return m_device.m_screens.State(); }); });
        // Each turn is 50 ms of virtual time, in which rooms, player and phone are moved on. The
        // loop does not wait for a real clock.
        while (!playing.IsComplete())
        {
            m_clock->Advance(50ms);
            m_rooms.Update();
            Do([this] { m_player.Update(); });
            m_device.Step();
            for (const Game::LeaderboardEntry& entry : m_device.m_game.Managers().m_leaderboard.Entries())
                m_hasPoints |= entry.m_isLocal && entry.m_currentPoints > 0;
        }
        // The result is not used; the call matters for what it may throw, which the catch below
        // adds to the faults.
        playing.Result();
        if (!m_hasPoints)
            m_faults += "\nNobody gets points, however well they play";
        return m_faults;
    }
    catch (const std::exception& error)
    {
        return m_faults + "\n" + error.what();
    }

private:
    // The order matters: members are made from top to bottom and go the other way. The clock has
    // to be there for the rooms and the back end, and m_faults outlives m_device, whose console
    // writes to it.
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd;
    std::string m_faults;
    bool m_hasPoints = false;
    Game::GameOnPhone m_device;
    AimingPlayer m_player{
        m_device.m_game.Simulation(), {.m_secondsToAim = 1.5, .m_degreesOff = 3, .m_strengthOff = 0.08F}, 1};
};

using DesignerTest = testing::TestWithParam<int>;

} // namespace

TEST_P(DesignerTest, WhatIsPublishedCanBePlayed)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    // The seed is in the folder's name, so tests of different seeds can run at once without
    // deleting each other's copy.
    Designer designer(
        std::filesystem::path(testing::TempDir()) / ("designer" + std::to_string(GetParam())),
        std::uint64_t(GetParam()));
    const Designer::Change change = designer.Draw();
    SCOPED_TRACE(
        Engine::Format("Seed {0}: {1} for {2}: {3}", GetParam(), change.m_file, change.m_version, change.m_story));
    const std::vector<std::string> faults = designer.Publish(change);
    for (const std::string& fault : faults)
    {
        EXPECT_TRUE(std::ranges::any_of(
            change.m_clues, [&fault](const std::string& clue) { return fault.find(clue) != fault.npos; }))
            << fault;
    }
    if (!faults.empty())
        return;
    EXPECT_TRUE(!change.m_isSorted || designer.HasSameRows(change.m_file)) << "they mean something else now";
    for (const std::string& version : Designer::PhonesFor(change.m_version))
    {
        // A phone with 1.0.0 keeps the game's own content as its released files, so the change
        // reaches it only through what is published.
        const std::filesystem::path released = version == "1.0.0" ? "content" : designer.Content();
        EXPECT_EQ(Visit(designer.Content(), version, released).Play(), "") << "on a phone with version " << version;
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, DesignerTest, testing::ValuesIn(Tests::WantedSeeds("DESIGNER_SEEDS", "1-6")));

} // namespace Tools
