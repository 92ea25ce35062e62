/*
 * Lets two parts of the game show their popups at nearly the same time and checks that the player
 * gets to see both. Parts lists what can be shown, See starts the chosen ones while it steps
 * through frames and closes what appears, and listeners on the flow note each state that arrives.
 * These notes decide whether a popup was seen, and they also tell the parts that press buttons
 * when to stop. The suite runs with several frame lengths, so that the same pair meets at
 * different moments.
 */
#include "game/customization/CustomizationUtils.h"
#include "game/economy/Economy.h"
#include "game/followers/MatchServices.h"
#include "game/interface/RateGameManager.h"
#include "game/profile/RIROSave.h"
#include "game/screens/menu/ChestUIButton.h"
#include "tests/game/screens/ScreensTest.h"

namespace Game
{

namespace
{

// A part of the game that wants to show something.
struct Part
{
    std::string m_popup;           // What the player is to see of it.
    // See empties it after that, which is how it knows that the part is done.
    std::function<bool()> m_shows; // Called in each frame until it answers true.
};

} // namespace

// Somebody at the menu who closes whatever comes, and presses nothing else. The frames are of that many milliseconds.
class PopupTest : public ScreensTest, public testing::WithParamInterface<int>
{
protected:
    PopupTest()
    {
        // Noted when the change starts, because a popup that has been taken away has no parent any
        // more when the change ends.
        Flow().OnStateChangeStart().Add(
            [this](const Flow::FlowContext& change)
            {
                m_left = change.LastActiveState()->ParentDynamicState();
                m_below = m_left ? m_left->Parent() : nullptr;
            });
        Flow().OnStateChangeEnd().Add([this](const Flow::FlowContext& change) { Arrive(*change.TargetActiveState()); });
        for (int level = 0; level < 10; ++level)
            Flow().Game().m_live.m_matchReports.LevelEnd({});
        // The part for ChestInfoPopup presses the button of this chest.
        Flow().Game().m_economy.m_chests.TryGiveEarnedChest();
        Fire("Settings");
        Fire("Back"); // The menu shows the chest.
        // Set last, so that the frames of the preparation above don't depend on the parameter.
        m_frame = std::chrono::milliseconds(GetParam());
    }

    void Arrive(const Flow::FlowState& state)
    {
        m_seen.insert(state.Name());
        // A popup without a parent is gone, and then the flow has to arrive at what lay beneath
        // it. From Settings over MainMenu, only MainMenu is right. A popup that was merely covered
        // still has its parent and passes.
        if (m_left && !m_left->Parent() && &state != m_below)
            ADD_FAILURE() << state.Name() << " took the place of " << m_left->Name();
    }

    std::vector<Part> Parts();
    // Until nothing more comes. Whoever is in no hurry looks at each popup for a while.
    void See(std::vector<Part> parts, float gap, bool isQuick);
    void Close();

    std::set<std::string> m_seen;
    Flow::FlowState* m_left = nullptr; // The popup that the last change began in.
    Flow::FlowState* m_below = nullptr;
};

// Makes the list afresh for each call, as See uses up the functions. The order counts: the test
// takes entry 1 by its index and forms its pairs by position.
std::vector<Part> PopupTest::Parts()
{
    const ScreenServices& game = Flow().Game();
    const auto reward = [&game](PrizeInstance prize)
    {
        game.m_economy.m_rewards.GiveRewards(RewardInstance({&prize, 1}), {.m_showsPopup = true});
        return true;
    };
    // Again and again, until it leads somewhere.
    const auto press = [this](const std::string& button, const std::string& popup)
    {
        // Presses only while the button can be reached, so the part waits as long as another popup
        // covers the menu. Once the popup has arrived, it isn't pressed again.
        if (!m_seen.contains(popup) && CanPress(button) && Obstacle(button).empty())
            Find<Engine::Button>(button)->m_onClick.Raise();
        return m_seen.contains(popup);
    };
    return {
        {"RewardPopup", [reward] { return reward(Prizes::SoftCurrency(50)); }},
        {"CustomizationUnlockedPopup",
         [reward]
         {
             // Later pairs use the same ball. Locked first, it is new to the player each time.
             CustomizationUtils::LockCustomization({CustomizationType::Balls, 3});
             return reward({PrizeType::Customisation, int(CustomizationType::Balls), 3, 1});
         }},
        {"LevelUpPopup",
         [&game]
         {
             game.m_economy.m_levels.AddLevels(1); // Some bring nothing.
             // False keeps the part waiting, so another level is added in the next frame, until
             // one brings a reward.
             return game.m_economy.m_levels.HasUnseenRewards();
         }},
        {"FTOPopup",
         [this]
         {
             m_screens.Open(
                 "FTOPopup", OfferInstance(OfferInstance::OfferType::FirstTimeOffer, "FirstTimeOffer", {}, 0));
             return true;
         }},
        {"RateGamePopup",
         [&]
         {
             RIROSave::RateGamePlayCount.Set(0);
             game.m_rating.ShowRateGamePopup(Flow());
             return true;
         }},
        {"PurchaseMessagePopup",
         [this]
         {
             const bool isQuiet = m_screens.IsQuiet();
             // Asked again in the next frame as long as something else is going on.
             if (isQuiet)
                 ShowPurchaseMessage(m_screens, PurchaseMessageContext::PurchaseState::GeneralSuccess).Forget();
             return isQuiet;
         }},
        {"CoinPackConfirmationPopup",
         [this]
         {
             m_screens.Open("CoinPackConfirmationPopup", CoinPackContext{"coin_pack_1", 1000});
             return true;
         }},
        {"CloudConflict",
         [this]
         {
             const bool canAsk = m_screens.CanAskForSave();
             if (canAsk)
                 m_screens.AskForSave({{}, [] {}, {}, [] {}});
             return canAsk;
         }},
        {"Message",
         [&game]
         {
             GenericMessagePopup::Context message{"errors.disk_full_title", "errors.disk_full_text"};
             message.m_buttons = {{"BUTTON_OK"}};
             game.m_messages.ShowAsync(std::move(message)).Forget();
             return true;
         }},
        {"Settings", [press] { return press("SettingsButton", "Settings"); }},
        {"ChestInfoPopup", [press] { return press("Chest1", "ChestInfoPopup"); }}};
}

// Each round is one frame: it starts the parts that are due, finds out what is on the screen and
// closes it when the time has come. The parts are a copy, since their functions are emptied on the
// way.
void PopupTest::See(std::vector<Part> parts, float gap, bool isQuick)
{
    constexpr float Patience = 1.5F; // Of somebody who looks at a popup.
    // Ends the loop when a popup doesn't come or can't be closed. The checks after it then report
    // that.
    constexpr float MostSeconds = 120;

    // What an earlier pair has shown must not count for this one, and the parts that press buttons
    // would otherwise think themselves done.
    m_seen.clear();
    std::string shown;
    float seconds = 0, since = 0;
    for (float quiet = 0; quiet < 1.5F && seconds < MostSeconds;)
    {
        Step();
        const float frame = std::chrono::duration<float>(m_frame).count();
        seconds += frame;
        // Part i is due after i gaps. With frames of 200 ms and a gap of 0.1 s, both are already
        // due in the first frame.
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i].m_shows && seconds > gap * float(i) && parts[i].m_shows())
                parts[i].m_shows = {};
        // A message isn't a state of the flow, so the listeners don't hear of it. It takes
        // precedence over the state beneath it and is noted here.
        const bool isMessage = Flow().Game().m_messages.IsShowing();
        const std::string now = isMessage ? "Message" : m_screens.State();
        // Whatever is still to come sets the quiet time back to 0, so 1.5 s have to pass at the
        // menu without a break.
        const bool isRest = now == "MainMenu" && !Flow().Game().m_economy.m_levels.HasUnseenRewards() &&
                            std::ranges::none_of(parts, [](const Part& part) { return bool(part.m_shows); });
        quiet = isRest ? quiet + frame : 0;
        if (isMessage)
            m_seen.insert(now);
        if (isQuick)
            Close();
        // Between two states, shown keeps the last one, to be compared with the next. Whoever
        // closes at once has no time to look, so the check below doesn't apply.
        if (now.empty() || isQuick)
            continue;
        // Closing empties shown further down, so a name that is still there belongs to a popup
        // that went without the player.
        if (now != shown && !isMessage && shown != "MainMenu" && shown != "Message" &&
            shown != "CoinPackConfirmationPopup" && !shown.empty())
            ADD_FAILURE() << shown << " went away after " << seconds - since << " s, for " << now;
        if (now != shown)
            since = seconds;
        shown = now;
        // With frames of 200 ms, that is the eighth frame after it came, at 1.6 s.
        if (now != "MainMenu" && seconds - since > Patience)
        {
            Close();
            // If nothing could be closed, the popup counts as new in the next frame, and Close is
            // tried again after the same wait.
            shown.clear();
        }
    }
    for (const Part& part : parts)
        EXPECT_TRUE(m_seen.contains(part.m_popup));
    EXPECT_FALSE(m_seen.contains("QuitPopup"));
    EXPECT_EQ(m_screens.State(), "MainMenu");
}

// By the buttons that are there, whatever they belong to.
void PopupTest::Close()
{
    static const std::set<std::string_view> Buttons{"CloseButton",    "OkButton",    "CollectButton",
                                                    "ContinueButton", "LeaveButton", "Screen",
                                                    "MessageButton1", "LocalButton", "KeepButton"};
    // A button that is covered is left alone, so a popup beneath another stays until the upper one
    // is gone. This is asked for each button in turn, as the press before may have changed it.
    for (const auto* button : Engine::FindObjects<Engine::Button>())
        if (Buttons.contains(button->Name()) && button->IsInteractable() && Obstacle(button->Name()).empty())
            button->m_onClick.Raise();
}

// POPUP_PAIRS tries each with each, at all times and paces.
TEST_P(PopupTest, EachIsSeenUntilThePlayerClosesIt)
{
    // The menu asks a question when the player comes back to it, which is also when the new item is to be seen.
    m_phone.m_permissions.Set(Phones::Permissions::Notices, Notifications::PermissionState::Denied);
    See({Parts()[1]}, 0, false);
    EXPECT_TRUE(m_seen.contains("NotificationTurnOn"));

    constexpr std::array Gaps{0.0F, 0.1F, 0.4F};
    // Any value turns it on, even an empty one.
    const bool triesAll = std::getenv("POPUP_PAIRS");
    const std::size_t count = Parts().size();
    for (std::size_t first = 0; first < count; ++first)
        for (std::size_t second = 0; second < count; ++second)
            for (std::size_t gap = 0; gap < Gaps.size(); ++gap)
                for (const bool isQuick : {false, true})
                {
                    // One partner and one gap for each first part, at both paces: 22 runs with the
                    // 11 parts, instead of 726. Settings, at index 9, is followed by index 12 % 11
                    // = 1 with gap 9 % 3 = 0.
                    const bool isPicked = second == (first + 3) % count && gap == first % Gaps.size();
                    if (!triesAll && !isPicked)
                        continue;
                    const std::vector<Part> parts = Parts();
                    SCOPED_TRACE(
                        testing::Message() << parts[first].m_popup << ", then " << parts[second].m_popup << " after "
                                           << Gaps[gap] << " s, " << (isQuick ? "quickly" : "slowly"));
                    See({parts[first], parts[second]}, Gaps[gap], isQuick);
                }
}

INSTANTIATE_TEST_SUITE_P(Frames, PopupTest, testing::Values(16, 50, 100, 200));

} // namespace Game
