/*
 * Lets a test use the game as a player would, by pressing buttons and waiting for screens. Step is
 * what moves everything: the clock, the rooms, this phone unless it is away, then the friend's
 * device. Pass, Rest, BeAway and the WaitFor methods repeat it until their condition or limit is
 * met, so time is virtual and a wait can't hang. Events that the phone sends to its analytics are
 * collected with their time until TakeEvents fetches them.
 */
#pragma once

#include "engine/diagnostics/Console.h"
#include "engine/objects/Find.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/controls/Button.h"
#include "game/data/BalancingManager.h"
#include "game/interface/GenericMessagePopup.h"
#include "game/offers/OfferInstance.h"
#include "game/profile/Customization.h"
#include "game/screens/start/GameOnPhone.h"
#include "game/store/PurchasePopups.h"
#include "packages/script/Sight.h"
#include "tests/game/screens/support/RoomServer.h"
#include "tests/services/backend/TestBackEnd.h"

#include <gtest/gtest.h>

namespace Game
{

// The whole game with a back-end, alone on its phone and without a window.
class ScreensTest : public testing::Test
{
protected:
    // The phone may lack a service.
    explicit ScreensTest(
        std::optional<Phones::Question> lacking = {}, std::shared_ptr<const Engine::FontSource> fonts = {})
        : m_fonts(std::move(fonts))
    {
        // The failing service, the listener for events and the back-end are all in place before
        // the device opens, so the start of the game already meets them.
        if (lacking)
            m_phone.m_answers[*lacking].m_manner = Phones::Answers::Manner::Fails;
        m_phone.m_cloudAnalytics.m_onEvent = [this](const std::string& name, const Engine::JsonDictionary& values) {
            m_events.push_back({name, values, m_clock->Monotonic()});
        };
        m_backEnd.Serve(m_game.Application());
        m_device.Open();
        Rest();
    }

    void Step()
    {
        m_clock->Advance(m_frame);
        // The rooms go on while the phone is away, so a match can move on without this player.
        m_rooms.Update();
        if (!m_isAway)
            m_device.Step();
        StepFriend();
    }
    // In another application for so long, or until then. The game stands still.
    void BeAway(float seconds, const std::function<bool()>& isOver = {})
    {
        // The flag changes within the call, so Step leaves the device out from here until it is
        // cleared below.
        m_game.Application().Pause(m_isAway = true);
        // The condition is asked before each step. If it holds from the start, the game is paused
        // and resumed with no time between. Without a condition only the seconds count.
        for (; seconds > 0 && !(isOver && isOver()); seconds -= 0.017F)
            Step();
        m_game.Application().Pause(m_isAway = false);
    }
    virtual void StepFriend() {} // Another device of the test.
    void Pass(float seconds)
    {
        // Rounds up to whole frames: half a second at 17 ms takes 30 steps, which is 510 ms.
        for (; seconds > 0; seconds -= std::chrono::duration<float>(m_frame).count())
            Step();
    }
    void Rest()
    {
        // Steps at least once, because a trigger that has just been fired may not have begun its
        // transition yet.
        for (int frame = 0; frame < 1000 && (frame == 0 || Flow().IsTransitioning() || !Flow().ActiveState()); ++frame)
            Step();
        // A failed assertion leaves only this method. The test itself goes on with the failure
        // noted.
        ASSERT_FALSE(Flow().IsTransitioning());
    }
    // With data that the screen can use.
    void Fire(const std::string& trigger)
    {
        const std::vector<PrizeInstance> coins{Prizes::SoftCurrency(50)};
        const PopupAnswer answer(std::make_shared<std::optional<bool>>());
        // Both purchase popups share this answer, which nobody here reads; they only need
        // somewhere to put it.
        const std::map<std::string, Flow::UserData> data{
            {"LevelUpPopup", RewardInstance(coins)},
            {"RewardPopup", RewardPopupContext{RewardInstance(coins), {}}},
            {"CustomizationUnlockedPopup", std::vector<Customization>(1)},
            {"ChestInfoPopup", ChestInfo{Flow().Game().m_balancing.Get<ChestBalancingData>().GetChest("coin_chest_1")}},
            {"CoinPackConfirmationPopup", CoinPackContext{"coin_pack_1", 1000}},
            {"FTOPopup", OfferInstance(OfferInstance::OfferType::FirstTimeOffer, "FirstTimeOffer", {}, 0)},
            {"SeasonalOfferPopup", OfferInstance(OfferInstance::OfferType::Seasonal, "Halloween", {}, 0)},
            {"Settings", "menu"},
            {"CloudConflict", CloudConflictData{{}, [] {}, {}, [] {}}},
            {"PurchaseConfirmationPopup", PurchaseConfirmationContext{{}, answer}},
            {"PurchaseMessagePopup", PurchaseMessageContext{{}, answer}}};
        // The context must be of the type that the popup expects, so a new popup that needs data
        // has to be added to the map. Triggers that aren't in it get the context for joining a
        // room.
        if (data.contains(trigger))
            Flow().TriggerWithContext(trigger, data.at(trigger));
        else // A match among friends waits for them in its lobby.
            Flow().TriggerWithContext(
                trigger,
                ToyRoomController::JoinRoomContext{.m_isPrivateRoom = true, .m_gameMode = GameMode::FriendsBestOf});
        Rest();
    }

    void WaitFor(const std::string& state) { WaitFor(state, m_screens); }
    void WaitFor(const std::string& state, const GameScreens& screens)
    {
        // Up to 3000 frames, 51 seconds at 17 ms each. A state that is already active costs no
        // step.
        for (int frame = 0; frame < 3000 && screens.State() != state; ++frame)
            Step();
        ASSERT_EQ(screens.State(), state);
    }
    void WaitForMessage()
    {
        // Allows twice as many frames as WaitFor, 102 seconds at 17 ms each.
        for (int frame = 0; frame < 6000 && !Flow().Game().m_messages.IsShowing(); ++frame)
            Step();
        ASSERT_TRUE(Flow().Game().m_messages.IsShowing());
    }
    // Of what is seen; null when there is none.
    template<class T>
    static T* Find(std::string_view name)
    {
        for (T* found : Engine::FindObjects<T>())
            if (found->Name() == name)
                return found;
        return nullptr;
    }
    static bool CanPress(std::string_view button)
    {
        // A button that isn't there counts as one that can't be pressed.
        const auto* control = Find<Engine::Button>(button);
        return control && control->IsInteractable();
    }
    // What keeps a finger from pressing it; empty when nothing does.
    static std::string Obstacle(const std::string& button) { return Script::LookFor(button, true).m_obstacle; }
    void Press(const std::string& button)
    {
        // The wait is part of each press, so time in a test passes with every button.
        Pass(0.5F); // Things move into their places.
        EXPECT_EQ(Obstacle(button), "") << button;
        // Raises the click itself instead of sending a touch, which is why the obstacle is checked
        // first. An obstacle fails the test but doesn't stop the click. Disabled buttons of the
        // same name are passed over, and returning at once avoids going on through a list that the
        // click may have changed.
        for (const auto* control : Engine::FindObjects<Engine::Button>())
            if (control->Name() == button && control->Enabled())
                return control->m_onClick.Raise();
        FAIL() << "There is no " << button;
    }

    // What has left the phone for analytics since the last call, of one kind.
    struct SentEvent
    {
        std::string m_name;
        Engine::JsonDictionary m_values;
        std::chrono::nanoseconds m_time;
    };
    std::vector<SentEvent> TakeEvents(std::string_view name)
    {
        std::vector<SentEvent> taken;
        // Copies the events in the order in which they were sent, then removes just these. Other
        // kinds wait for their own call.
        std::ranges::copy_if(m_events, std::back_inserter(taken), [name](auto& event) { return event.m_name == name; });
        std::erase_if(m_events, [name](const SentEvent& event) { return event.m_name == name; });
        return taken;
    }

    RIROFlowManager& Flow() const { return m_screens.Flow(); }
    std::string Active() const { return Flow().ActiveState()->Name(); }

    // A test may change this for longer or shorter frames; Step and Pass both follow it.
    std::chrono::milliseconds m_frame{17};
    // The order of these members matters: the device is built from the clock, the rooms, the
    // back-end and the fonts, so they are declared before it and outlive it.
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    Backend::TestBackEnd m_backEnd{*m_clock};
    bool m_isServerGone = false;
    bool m_isAway = false;
    std::vector<SentEvent> m_events; // Outlives the game, which sends some in the end.
    std::shared_ptr<const Engine::FontSource> m_fonts;
    GameOnPhone m_device{
        {.m_clock = m_clock, .m_backEnd = m_backEnd.Deployment(), .m_alias = "Ann", .m_fonts = m_fonts},
        [this](const std::string&) { return std::make_unique<LosableLink>(m_rooms.Open(), m_isServerGone); }};
    Phones::Phone& m_phone = m_device.m_phone;
    GameScreens& m_screens = m_device.m_screens;
    RiroGame& m_game = m_device.m_game;
    // Keeps the game's application current for the whole test, so that searches for objects in the
    // test's own code look there.
    Engine::Context::Scope m_current{m_game.Application().GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace Game
