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

using namespace Game;

// What the back-end lists is sold for what the phone asks.
TEST(StoreStartTests, TheGameSellsWhatTheBackEndLists)
{
    const auto clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer rooms(*clock);
    Backend::TestBackEnd backEnd(*clock);
    Phones::Phone phone;
    RIROStore store{{.m_popups = Absent<NoPopups>(), .m_screens = Absent<NoConnectionScreens>()}};
    RiroGame game(
        {.m_backEnd = backEnd.Deployment(),
         .m_clock = clock,
         .m_randomSeed = 1,
         .m_isReturning = true,
         .m_live = {.m_store = store},
         .m_catalogue = store},
        [&rooms](const std::string&) { return rooms.Open(); });
    phone.Install(game.Application());
    backEnd.Serve(game.Application());
    const Engine::Context::Scope current(game.Application().GetContext());
    const Engine::ConsoleCapture console;
    const auto finish = [&]<class T>(const Engine::Task<T>& task)
    {
        for (int frame = 0; frame < 3000 && !task.IsComplete(); ++frame)
        {
            clock->Advance(std::chrono::milliseconds(17));
            game.Application().Step();
        }
        return task.Result();
    };

    ASSERT_TRUE(finish(game.StartManagers()));
    EXPECT_TRUE(store.Sells("FirstTimeOffer"));
    finish([]() -> Engine::Task<> { co_await Engine::Delay(1); }());
    EXPECT_EQ(store.GetProduct("coin_pack_1")->GetPrice(), "$1.99");

    const std::int64_t coins = game.Managers().m_economy.m_currency.Coins();
    const Engine::Task<> pressing = Script::Play(Script::Read("press PhoneBuy"), {});
    finish(store.PurchaseProduct("FirstTimeOffer"));
    EXPECT_EQ(game.Managers().m_economy.m_currency.Coins(), coins + 2500);
    EXPECT_TRUE(game.Managers().m_offers->GetAllOffersOfType(OfferInstance::OfferType::FirstTimeOffer).empty());
}
