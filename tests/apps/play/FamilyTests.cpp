#include "engine/text/Format.h"
#include "tests/apps/play/Played.h"

#include <regex>

namespace
{

// Brother and sister, whose accounts are at the same back-end.
class Family : public testing::Test
{
protected:
    Family()
    {
        std::filesystem::remove_all(m_folder);
        std::filesystem::create_directories(m_folder + "back-end");
        for (const char* account : {"his", "hers"})
        {
            std::filesystem::create_directory(m_folder + account);
            std::filesystem::create_directory_symlink(m_folder + "back-end", m_folder + account + "/back-end");
        }
    }
    ~Family() override { std::filesystem::remove_all(m_folder); }

    // Somebody signs in, wins some coins and buys the small pack. Whatever asks them something lies over the button.
    // Ends with the coins that they have then.
    std::string PlayWith(const std::string& phone, const std::string& account, int wonCoins) const
    {
        const std::string data = m_folder + phone;
        const Played played = PlayOn(
            "family",
            Engine::Format(
                "--fast --offscreen 90x160 --returning --cheats --data {0} --account {1}{2}", data, m_folder, account),
            Engine::Format(
                "wait for state MainMenu in 60\n"
                "wait 2\n"
                "key Tab\n"
                "press Player\n"
                "press Coins\n"
                "type {0} into Field\n"
                "press Value/SubmitButton\n"
                "key Tab\n"
                "press StoreTab\n"
                "wait for state Store\n"
                "wait 0.5\n"
                "drag 0.5,0.4 by 0,0.4\n"
                "wait 1\n"
                "press CoinPack1\n"
                "press PhoneBuy\n"
                "wait for state PurchaseMessagePopup\n"
                "press OkButton\n"
                "wait for state CoinPackConfirmationPopup\n"
                "wait for state Store\n"
                "wait 1\n",
                wonCoins));
        EXPECT_EQ(played.m_exitCode, 0) << played.m_errors;
        EXPECT_EQ(played.m_errors, "");
        const std::string events = Read(data + "/phone/analytics.jsonl");
        const std::regex balance("\"Balance\":(\\d+)");
        std::string coins;
        for (std::sregex_iterator found(events.begin(), events.end(), balance), end; found != end; ++found)
            coins = (*found)[1];
        return coins;
    }

    const std::string m_folder = testing::TempDir() + "family/";
};

} // namespace

TEST_F(Family, EachHasTheirOwnGameOnWhoseverPhone)
{
    EXPECT_EQ(PlayWith("his-phone", "his", 30), "1030");
    EXPECT_EQ(PlayWith("her-phone", "hers", 500), "1500");
    EXPECT_EQ(PlayWith("his-phone", "hers", 7), "2507");
    EXPECT_EQ(PlayWith("his-phone", "his", 4), "2034");
}
