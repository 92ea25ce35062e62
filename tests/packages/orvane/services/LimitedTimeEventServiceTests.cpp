/*
 * Runs the limited time event service against canned back-end answers and checks both the events
 * it returns and the requests it sends. The fixture starts the services, signs a user in and
 * empties the call list, so a test sees just its own requests. Restarting within a test builds the
 * services again, which shows what was stored and which events have to be fetched anew. Events are
 * compared by their hashes, in the order they come back.
 */
#include "packages/orvane/services/LimitedTimeEventService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;

namespace
{

class LimitedTimeEventServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    LimitedTimeEventServiceTest() { Restart(); }

    void Restart()
    {
        m_server.Answer("/time", R"({"utc":1704110400})"); // As the clock.
        Start({{"LimitedTimeEvent", "1.0"}, {"Time", "1.0"}, {"Messaging", "1.2"}});
        SignIn();
        m_events = &Service<LimitedTimeEventService>();
        m_server.TakeCalls();
    }
    static std::string Event(int id, const std::string& hash, std::int64_t end = 0)
    {
        return Engine::Format(
            R"({{"id":{0},"hash":"{1}","data":{{"a":1}},"type":258,"end_time":{2},"rewards":[{{"guid":"g"}}]}})", id,
            hash, end);
    }
    static std::string Hashes(const std::optional<std::vector<LimitedTimeEvent>>& events)
    {
        // A refresh that failed has no value, so value() throws here and the test fails instead of
        // comparing with an empty text.
        std::string hashes;
        for (const LimitedTimeEvent& event : events.value())
            hashes += event.m_hash + " ";
        return hashes;
    }

    LimitedTimeEventService* m_events = nullptr;
};

} // namespace

TEST_F(LimitedTimeEventServiceTest, GetsOnlyWhatIsNewOrChanged)
{
    // The third entry has an id and nothing else, so it is left out and two hashes come back.
    m_server.Answer("/event/v1/ids/get", R"({"events":[)" + Event(1, "a") + "," + Event(2, "b") + R"(,{"id":3}]})");
    EXPECT_EQ(Hashes(Await(m_events->RefreshEvents({1, 2, 3}))), "a b ");

    Restart();
    EXPECT_EQ(m_events->CurrentEvents().Count(), 2U);
    EXPECT_EQ(m_events->CurrentEvents().At(1).m_rewards.size(), 1U);
    // Event 2 is reported changed as a number and is fetched again. The "1" is text and does not
    // count, so event 1 comes from the store, after the fetched one.
    m_server.Answer("/event/v1/hashes/valid", R"({"changed_hashes":[2,"1"]})");
    m_server.Answer("/event/v1/ids/get", R"({"events":[)" + Event(2, "b2") + "]}");
    EXPECT_EQ(Hashes(Await(m_events->RefreshEvents({1, 2}))), "b2 a ");
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(R"(/event/v1/hashes/valid {"hashes":{"1":"a","2":"b"}})", R"(/event/v1/ids/get {"ids":[2]})"));

    // The message names event 1, and that is how RefreshInboxEvents knows which event to ask for.
    m_server.Answer("/inbox/v1.2/get", R"({"app":[{"guid":"m","type":1,"event_id":1}]})");
    Await(Service<MessagingService>().RefreshMessages());
    m_server.Answer("/event/v1/hashes/valid", R"({"changed_hashes":[]})");
    EXPECT_EQ(Hashes(Await(m_events->RefreshInboxEvents())), "a ");
}

TEST_F(LimitedTimeEventServiceTest, ForgetsWhatIsOver)
{
    const std::int64_t now = 1'704'110'400;
    const std::int64_t day = 86400;
    // With two days of grace, event 1 ended exactly at the limit and stays, while event 2 ended
    // one second earlier and goes. Event 3 is named in the second argument and stays.
    m_server.Answer(
        "/event/v1/ids/get", R"({"events":[)" + Event(1, "a", now - 2 * day) + "," + Event(2, "b", now - 2 * day - 1) +
                                 "," + Event(3, "c") + "]}");
    Await(m_events->RefreshEvents({1, 2, 3}));
    EXPECT_TRUE(m_events->PurgeAllExpiredEvents(2, {3}));
    EXPECT_EQ(m_events->CurrentEvents().Count(), 2U);
    EXPECT_FALSE(m_events->CurrentEvents().ContainsKey(2));

    // Pausing makes the server time unreliable, so even a purge without grace removes nothing.
    m_application.Pause(true);
    EXPECT_FALSE(m_events->PurgeAllExpiredEvents(0)) << "nobody knows what time it is";
    EXPECT_EQ(m_events->CurrentEvents().Count(), 2U);
}

TEST_F(LimitedTimeEventServiceTest, NoRewardIsNoFailure)
{
    m_server.Answer("/event/v1/get_ranked_reward", R"({"score":5,"rank":1})");
    // The outer value says that the call succeeded, the inner one that there was a reward. The
    // error below leaves the outer one empty.
    EXPECT_FALSE(Await(m_events->GetRankedRewardData(1)).value().m_reward);
    m_server.Answer("/event/v1/get_ranked_reward", R"({"error":{"code":1000,"message":""}})");
    EXPECT_FALSE(Await(m_events->GetRankedRewardData(1)));
}

TEST_F(LimitedTimeEventServiceTest, ShowsEventsToAnybody)
{
    Service<UserService>().Logout();
    m_server.Answer("/event/v1/between", R"({"events":[)" + Event(1, "a") + "]}");
    EXPECT_EQ(Hashes(Await(m_events->GetPastEventsUnAuthed(0, 5))), "a ");
    // The start of 0 is not sent, and the events found are returned without being stored.
    EXPECT_THAT(m_server.TakeCalls(), ElementsAre(R"(/event/v1/between {"end_time":5})"));
    EXPECT_TRUE(m_events->CurrentEvents().Empty());
    EXPECT_FALSE(Await(m_events->SubmitScoreForEvent(1, 5)));
    EXPECT_FALSE(Await(m_events->GetRankedRewardData(1)));
}
