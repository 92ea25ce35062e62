#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "game/analytics/LiveAnalytics.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "tests/services/phone/PhoneTest.h"

#include <fstream>

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace
{

class LiveAnalyticsTest : public Phones::PhoneTest
{
protected:
    LiveAnalyticsTest()
    {
        m_analytics.SetOrvaneId(5'000'000'000);
        m_analytics.SetConsent(m_agreed);
    }

    void Start()
    {
        EXPECT_TRUE(m_analytics.Initialise().Result());
        m_running.Step(150); // Attribution takes its time.
    }
    // What has left the phone since the last call, by file.
    std::string Take(const std::string& file)
    {
        m_phone.m_cloudAnalytics.Shutdown();
        m_phone.m_attribution.Shutdown();
        std::ostringstream text;
        text << std::ifstream(m_folder / file).rdbuf();
        const std::string all = text.str();
        return all.substr(std::exchange(m_taken[file], all.size()));
    }

    const Consent m_agreed{
        .m_dataUsage = true, .m_personalisedAds = true, .m_advertisingId = "known-to-adverts", .m_isGdpr = true};
    Phones::Phone m_phone{{.m_folder = m_folder}};
    LiveAnalytics m_analytics{m_phone.m_cloudAnalytics, m_phone.m_attribution};
    Phones::Running m_running{m_phone};
    const Engine::ConsoleCapture m_console;

private:
    std::map<std::string, std::size_t> m_taken;
};

} // namespace

TEST_F(LiveAnalyticsTest, NothingPersonalLeavesThePhoneOnceConsentIsWithdrawn)
{
    Start();
    m_analytics.LevelEnd({});
    EXPECT_THAT(Take("analytics.jsonl"), testing::AllOf(HasSubstr("known-to-adverts"), HasSubstr("5000000000")));
    EXPECT_THAT(Take("attribution.jsonl"), HasSubstr(m_phone.m_attribution.AttributionId()));

    m_analytics.SetConsent({.m_dataUsage = false, .m_personalisedAds = false, .m_advertisingId = "null"});
    m_analytics.LevelEnd({});
    EXPECT_THAT(Take("analytics.jsonl"), testing::AllOf(HasSubstr("LevelEnd"), Not(HasSubstr("known-to-adverts"))));
    EXPECT_EQ(Take("attribution.jsonl"), "{\"event\":\"game_completed\",\"values\":{}}\n");
}

TEST_F(LiveAnalyticsTest, AttributionLearnsOfMilestones)
{
    m_analytics.SetConsent({});
    m_analytics.LevelEnd({}); // Too early to count.
    Start();
    Take("attribution.jsonl");
    for (int level = 1; level <= 10; ++level)
        m_analytics.LevelEnd({});
    m_analytics.FreeChest(RIROAnalytics::CountType::Impression);
    m_analytics.FreeChest(RIROAnalytics::CountType::Conversion);
    m_analytics.PlayerLevelUp(7);
    m_analytics.FunnelNufEvent(FunnelStep::PartBEnds);
    m_analytics.FunnelNufEvent(FunnelStep::MenuB);
    m_analytics.FunnelNufEvent(FunnelStep::MenuB);

    std::vector<std::string> events;
    std::istringstream lines(Take("attribution.jsonl"));
    for (std::string line; std::getline(lines, line);)
        events.push_back(Engine::JSON::Parse(line).As<Engine::JsonDictionary>()->Get<std::string>("event"));
    ASSERT_EQ(events.size(), 14U);
    events.erase(events.begin(), events.begin() + 9);
    EXPECT_THAT(events, ElementsAre("game_completed", "game_completed_10", "ivicompleted", "level_7", "nufcompleted"));
}

TEST_F(LiveAnalyticsTest, NothingIsSavedWhileALevelIsPlayed)
{
    const Core::KeyValueSave& save = Core::DefaultSave::Instance();
    Start();
    Core::DefaultSave::Instance().Save();
    Core::DefaultSave::Instance().WaitUntilSaved();
    m_analytics.LevelStart({});
    m_analytics.EmotePressed("room~1~1~Playing", "Wave");
    m_analytics.BoostConsumed(BoostType::Speed, 1, 4, "LEVEL~0");
    EXPECT_FALSE(save.HasUnsavedModifications());
    m_analytics.LevelEnd({});
    EXPECT_TRUE(save.HasUnsavedModifications());
    EXPECT_EQ(m_analytics.GetLevelEndCount(), 1);
}
