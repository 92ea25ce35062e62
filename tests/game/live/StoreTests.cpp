#include "engine/diagnostics/Console.h"
#include "engine/time/ClockSource.h"
#include "game/economy/NoEconomyServices.h"
#include "game/online/NoOnlineServices.h"
#include "game/start/RiroGame.h"
#include "game/store/RIROStore.h"
#include "packages/script/Player.h"
#include "services/phone/Phone.h"
#include "services/rooms/server/LocalServer.h"
#include "tests/services/backend/TestBackEnd.h"

#include <gtest/gtest.h>

namespace Game
{

class StoreStartTests : public testing::Test
{
protected:
    // The game on the player's phone, until it is killed.
    struct Run
    {
        explicit Run(StoreStartTests& test, bool hasBackEnd = true)
            : m_clock(*test.m_clock),
              m_game(
                  {.m_backEnd = hasBackEnd ? std::optional(test.m_backEnd.Deployment()) : std::nullopt,
                   .m_clock = test.m_clock,
                   .m_dataFolder = test.m_folder,
                   .m_randomSeed = 1,
                   .m_isReturning = true,
                   .m_live = {.m_store = m_store, .m_catalogue = m_store}},
                  [&test](const std::string&) { return test.m_rooms.Open(); })
        {
            test.m_phone.Install(m_game.Application());
            test.m_backEnd.Serve(m_game.Application());
            EXPECT_TRUE(Finish(m_game.StartManagers()));
            Finish([]() -> Engine::Task<> { co_await Engine::Delay(1); }());
        }

        void Step()
        {
            m_clock.Advance(std::chrono::milliseconds(17));
            m_game.Application().Step();
        }
        template<class T>
        T Finish(const Engine::Task<T>& task)
        {
            for (int frame = 0; frame < 3000 && !task.IsComplete(); ++frame)
                Step();
            return task.Result();
        }
        std::int64_t Coins() { return m_game.Managers().m_economy.m_currency.Coins(); }

        Engine::VirtualClockSource& m_clock;
        RIROStore m_store{{.m_popups = Absent<NoPopups>(), .m_screens = Absent<NoConnectionScreens>()}};
        RiroGame m_game;
        Engine::Context::Scope m_current{m_game.Application().GetContext()};
        Engine::ConsoleCapture m_console;
    };

    StoreStartTests() { std::filesystem::remove_all(m_folder); }

    const std::filesystem::path m_folder = std::filesystem::path(testing::TempDir()) / "store-start";
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd{*m_clock};
    Phones::Phone m_phone;
};

TEST_F(StoreStartTests, WithoutTheBackEndsListItSellsItsOwn)
{
    m_backEnd.m_losesRequest = [](std::string_view path) { return path.find("remote_app_config") != path.npos; };
    for (const bool hasBackEnd : {true, false})
    {
        std::filesystem::remove_all(m_folder);
        Run run(*this, hasBackEnd);
        ASSERT_TRUE(run.m_store.GetProduct("coin_pack_1"));
        EXPECT_EQ(run.m_store.GetProduct("coin_pack_1")->GetPrice(), "$1.99");
    }
}

TEST_F(StoreStartTests, TheBackEndHearsOfAPurchaseAfterWhichTheGameWasKilled)
{
    bool isKilled = true; // Before the request has left the phone.
    int closed = 0;
    m_backEnd.m_losesRequest = [&](std::string_view path)
    {
        const bool isReceipt = path.find("/receipt/") != path.npos;
        closed += isReceipt && !isKilled;
        return isReceipt && isKilled;
    };
    {
        Run run(*this);
        const std::int64_t coins = run.Coins();
        const Engine::Task<> pressing = Script::Play(Script::Read("press PhoneBuy"), {});
        const Engine::Task<> buying = run.m_store.PurchaseProduct("coin_pack_1");
        while (run.Coins() == coins)
            run.Step();
    }
    isKilled = false;
    const Run second(*this);
    EXPECT_EQ(closed, 1);
    const Run third(*this);
    EXPECT_EQ(closed, 1);
}

} // namespace Game
