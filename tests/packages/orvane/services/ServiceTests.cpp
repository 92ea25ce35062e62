/*
 * Checks the smaller services one by one: time, messages, consent, leaderboards, matches,
 * achievements, polls, receipts, subscriptions and rewards. A test starts the versions it needs
 * with a signed-in user, sets canned answers, then compares the exact text of the requests and
 * what was read from the replies. Many answers mix good entries with malformed ones, to show that
 * a bad entry is dropped without losing its neighbours. Where two versions of a service run side
 * by side, the request path shows which one was used.
 */
#include "packages/orvane/services/AchievementService.h"
#include "packages/orvane/services/ConsentService.h"
#include "packages/orvane/services/MatchMakingService.h"
#include "packages/orvane/services/MessagingService.h"
#include "packages/orvane/services/PollService.h"
#include "packages/orvane/services/ReceiptService.h"
#include "packages/orvane/services/RewardService.h"
#include "packages/orvane/services/SubscriptionService.h"
#include "packages/orvane/services/TimeService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

class ServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    template<class T>
    T& StartSignedIn(std::vector<ServiceVersion> services)
    {
        Start(std::move(services));
        SignIn();
        // Starting and signing in may send requests of their own, which must not show up in what a
        // test expects.
        m_server.TakeCalls();
        return Service<T>();
    }
    // What one call sent.
    template<class T>
    std::string SentBy(const Engine::Task<T>& call)
    {
        // The result is dropped, since the request alone matters here; without a canned answer the
        // reply is "{}".
        Await(call);
        const std::vector<std::string> calls = m_server.TakeCalls();
        // Any count but one becomes a text such as "0 calls", so a test can expect that nothing
        // was sent, and an unexpected extra call shows in the failure.
        return calls.size() == 1 ? calls.front() : std::to_string(calls.size()) + " calls";
    }
};

} // namespace

// ---- Time ----------------------------------------------------------------------------------------------------------

TEST_F(ServiceTest, TimeIsTheBackEndsOwn)
{
    using enum TimeService::Reliability;
    const std::int64_t noon = 1'704'110'400; // Of the clock that stands still.
    // The first synchronisation has to fail, so that the service starts without a server time and
    // falls back to the local clock.
    m_server.Answer("/time", {"", 500, "", ""});
    auto& time = StartSignedIn<TimeService>({{"Time", "1.0"}});
    EXPECT_EQ(time.ServerTimeReliability(), NoTime);
    EXPECT_EQ(time.ComputedCurrentServerTime(), m_time->UtcNow());

    m_server.Answer("/time", Engine::Format(R"({{"utc":{0}}})", noon + 1000));
    // Coming back from a pause makes the service ask for the time again. The steps give the
    // delayed answer time to arrive.
    m_application.Pause(false);
    Step();
    EXPECT_EQ(time.ServerTimeReliability(), TimeReliable);
    EXPECT_EQ(time.LocalToServerOffset(), 1000);
    // The server time is now noon plus 1000 s plus 1.9 s, which is 12:16:41.9 and is given in
    // whole seconds as 12:16:41.
    Wait(1900ms);
    EXPECT_EQ(time.ComputedCurrentServerTime(), Engine::DateTime::Parse("2024-01-01T12:16:41Z"));
    // The back-end still answers noon + 1000 while the local clock stands at noon + 1.9, so the
    // difference is 998.1 and 998 is kept.
    Await(time.Synchronise(true));
    EXPECT_EQ(time.LocalToServerOffset(), 998) << "cut towards zero";

    m_application.Pause(true);
    EXPECT_EQ(time.ServerTimeReliability(), TimeUnreliableLostFocus);
    // A missing, a negative and two far too large times are refused. The last good offset stays,
    // and just the reliability tells that the synchronisation failed.
    for (const char* nonsense : {"{}", R"({"utc":-5})", R"({"utc":9223372036854775807})", R"({"utc":1e300})"})
    {
        m_server.Answer("/time", nonsense);
        Await(time.Synchronise(true));
        EXPECT_EQ(time.ServerTimeReliability(), TimeUnreliableDisconnected) << nonsense;
        EXPECT_EQ(time.LocalToServerOffset(), 998) << nonsense;
    }
}

// ---- Messages ------------------------------------------------------------------------------------------------------

TEST_F(ServiceTest, InboxHoldsWhatCanBeRead)
{
    // Version 1.2 fetches the messages, while 1.1 marks them as read.
    auto& inbox = StartSignedIn<MessagingService>({{"Messaging", "1.2"}, {"Messaging", "1.1"}});
    // Of the five entries two cannot be read: one has no guid, and the localisation of "d" is not
    // a list of texts. Each gives one error on the console.
    m_server.Answer(
        "/inbox/v1.2/get",
        R"({"alliance":[{"guid":"c","type":1,"alliance_id":7,"id":3}],
            "user":[{"guid":"b","type":10,"id":5,"starts":"86400","localisation":[{"en":"Hi"}],"event_id":4},
                    {"type":1}, {"guid":"d","type":1,"localisation":[5]}],
            "app":[{"guid":"a","type":1,"payload":{"guid":"p"}}]})");
    EXPECT_TRUE(Await(inbox.RefreshMessages("android")));
    ASSERT_EQ(inbox.AllMessages().size(), 3U);
    EXPECT_EQ(m_console.Count(Engine::MessageType::Error), 2U);
    const auto& messages = inbox.AllMessages();
    // The order is app, user, alliance, whatever the order in the answer.
    EXPECT_EQ(messages[0]->m_guid + messages[1]->m_guid + messages[2]->m_guid, "abc");
    // The user message names no recipient, so it gets the id of the signed-in user. The alliance
    // message takes its alliance_id.
    EXPECT_EQ(messages[1]->m_recipientId, 42);
    EXPECT_EQ(messages[1]->m_startingTime, 86400);
    EXPECT_EQ(messages[1]->m_localisation.at(0).at("en"), "Hi");
    EXPECT_EQ(messages[2]->m_recipientId, 7);
    EXPECT_EQ(inbox.MessagesFor(Message::MessageRecipientType::User).size(), 1U);

    m_server.TakeCalls();
    // The loop walks a copy of the list. The app message came without an id, so marking it fails
    // and sends nothing, which leaves two calls.
    for (const auto& message : Inbox::Messages(messages))
        EXPECT_EQ(Await(message->MarkMessageRead()), message != messages[0]);
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(R"(/inbox/v1.1/set_read/user {"id":5})", R"(/inbox/v1.1/set_read/alliance {"id":3})"));

    // A failed refresh keeps the messages there are.
    m_server.Answer("/inbox/v1.2/get", {"", 500, "", ""});
    EXPECT_FALSE(Await(inbox.RefreshMessages()));
    EXPECT_EQ(inbox.AllMessages().size(), 3U);

    // The user logs out before the answer is in, so even a good answer counts as a failure.
    m_server.Answer("/inbox/v1.2/get", "{}");
    const auto late = inbox.RefreshMessages();
    Service<UserService>().Logout();
    EXPECT_FALSE(Await(late));
}

TEST_F(ServiceTest, MessagesReachOtherPlayers)
{
    auto& inbox = StartSignedIn<MessagingService>({{"Messaging", "1.2"}, {"Messaging", "1.1"}, {"Messaging", "1.0"}});
    UserMessage message{7, Engine::JsonDictionary{{"coins", 1}}, MessageTypes::Inbox, 60, "Hi", ""};
    // The push text is empty, so no push_notification is sent, even though there is a title.
    EXPECT_EQ(
        SentBy(inbox.SendUserMessage(message)),
        R"(/inbox/v1.1/send_message/user {"content":{"coins":1},"type":1,"user_id":7,"expiry_mins":60})");
    // With a text the push part appears. The first version has a different path and sends the 60
    // as expiry_days.
    message.m_pushMessage = "there";
    EXPECT_EQ(
        SentBy(Service<Deprecated::V1::MessagingService>().SendUserMessage(message)),
        R"(/inbox/user_send_user_message {"content":{"coins":1},"type":1,"user_id":7,"expiry_days":60,)"
        R"("push_notification":{"title":"Hi","message":"there"}})");
}

// ---- Consent -------------------------------------------------------------------------------------------------------

TEST_F(ServiceTest, ConsentIsWhatTheBackEndAsksFor)
{
    auto& service = StartSignedIn<ConsentService>({{"Consent", "1.0"}});
    // The key "incenvitised" must keep this spelling, as the service reads it so. Of the extra
    // options just set_do_not_sell is kept; "none", the number and the unknown "new" are dropped.
    const std::string scheme =
        R"("consent":{"name":"GDPR","priority":"2","consent_scheme":{"opt":{"incenvitised":true,"scheme_id":"gdpr",
           "ads_interaction":"set_consent","user_action_type":"opt_out",
           "extra_options":["set_do_not_sell","none",5,"new"]}}})";
    // The 7 is no message and is skipped; the default message becomes the default string of the
    // entity.
    m_server.Answer(
        "/consent/v1/check",
        R"({"status":"needed","messages":[{"message_type":"consent_message_default","message":"May we?"},7],)" +
            scheme + "}");
    EXPECT_TRUE(Await(service.CheckConsentStatus()));
    EXPECT_EQ(
        ToText(*service.CurrentConsent()),
        "Consent entity: [Name]: GDPR, [Priority]: 2, [Scheme ID]: gdpr, [User Action Type]: UserCanOptOut, [Status]: "
        "NoneProvided, [User Action]: None, [Is Incentivised]: True, [Default String]: May we?, [Extra options]: "
        "SetDoNotSell");

    // One answer has an unknown status, the other has no scheme. Both are refused as a whole, and
    // the consent read before stays.
    for (const std::string& bad : {R"({"status":"done",)" + scheme + "}", std::string(R"({"consent":{"name":"x"}})")})
    {
        m_server.Answer("/consent/v1/check", bad);
        EXPECT_FALSE(Await(service.CheckConsentStatus())) << bad;
        EXPECT_TRUE(service.CurrentConsent()) << "no answer changes nothing";
    }

    m_server.TakeCalls();
    // The choice is kept locally even though the back-end did not take it, so the failure shows in
    // the result alone.
    m_server.Answer("/consent/v1/update", {"", 500, "", ""});
    EXPECT_FALSE(Await(service.UpdateConsent(ConsentAction::OptOut)));
    EXPECT_THAT(m_server.TakeCalls(), ElementsAre(R"(/consent/v1/update {"platform":"android","action":"opt_out"})"));
    EXPECT_EQ(service.CurrentConsent()->m_userAction, ConsentAction::OptOut);
    // None is no choice, so it is refused before anything is sent.
    EXPECT_FALSE(Await(service.UpdateConsent(ConsentAction::None)));
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());

    // An explicit null differs from an unreadable answer: it removes the current consent. The
    // result is false here too.
    m_server.Answer("/consent/v1/check", R"({"consent":null})");
    EXPECT_FALSE(Await(service.CheckConsentStatus()));
    EXPECT_FALSE(service.CurrentConsent()) << "none applies any more";
}

// ---- Leaderboards and matches --------------------------------------------------------------------------------------

TEST_F(ServiceTest, LeaderboardsTakeAndGiveScores)
{
    auto& boards = StartSignedIn<Leaderboard::LeaderboardService>({{"Leaderboard", "1.1"}, {"Leaderboard", "2.0"}});
    auto& before = Service<Deprecated::V1_1::LeaderboardService>();
    // The kind of board chooses the path: a name goes to v2, an event id to v1 and a static board
    // to the static path. With neither name nor id nothing is sent.
    EXPECT_EQ(SentBy(boards.Submit({"week"}, 5)), R"(/leaderboard/v2/score/submit {"score":5,"lb_name":"week"})");
    EXPECT_EQ(SentBy(boards.Submit({"", 9}, 5)), R"(/leaderboard/v1/score/submit {"score":5,"event_id":9})");
    EXPECT_EQ(
        SentBy(boards.Submit({.m_name = "all", .m_isStatic = true}, 5, "m", 2)),
        R"(/leaderboard/v2/static/score/submit {"score":5,"lb_name":"all","partition":2,"score_metadata":"m"})");
    EXPECT_EQ(SentBy(boards.Submit({}, 5)), "0 calls");
    // The end of the query when the caller sets nothing but the type; these are the defaults.
    const std::string query = R"("lb_name":"week","with_public_user_state":false,"score_metadata":true,)"
                              R"("force_get_partition_data":true,"limit_results":32})";
    EXPECT_EQ(
        SentBy(before.GetScores({"week"}, {.m_type = Leaderboard::ScoreRequestType::User})),
        R"(/leaderboard/v1/score/get {"lb_type":"user",)" + query);

    // The first id is 2^32 + 1, which would be cut to 1 in 32 bits, and its score is a number
    // written as text. The second entry has an object for an id and is left out.
    m_server.Answer(
        "/leaderboard/v2/score/get",
        R"({"scores":[{"user_id":4294967297,"alias":"a","score":"7","rank":1},{"user_id":{},"alias":"b","score":1}],
            "user_scores":[],"meta":{"reset_time":"2024-01-31T12:00:00Z","num_partition":3}})");
    const auto scores = Await(boards.GetScores({"week"}, {}));
    ASSERT_EQ(scores->m_scores.size(), 1U);
    EXPECT_EQ(scores->m_scores[0].m_userId, 4294967297);
    EXPECT_EQ(scores->m_scores[0].m_score, 7);
    EXPECT_EQ(scores->m_leaderboardInfo.m_numPartition, 3);
}

TEST_F(ServiceTest, TheFirstLeaderboardsTellWhatWentWrong)
{
    auto& boards = StartSignedIn<Deprecated::V1::LeaderboardService>({{"Leaderboard", "1.0"}});
    EXPECT_EQ(
        SentBy(boards.RequestLeaderboardRanks({1, 10}, "week")),
        R"(/leaderboards/get {"leaderboards":{"name":"week","type":"ranks","with_states":false,)"
        R"("score_metadata":false,"ranks":[1,10]}})");
    // The second submission lacks "highscore", so it is left out and the result carries an error
    // beside the one good submission.
    m_server.Answer(
        "/leaderboards/post",
        R"({"submissions":[{"name":"week","rank":1,"highscore":true,"score":5},{"name":"all","rank":1,"score":5}]})");
    const auto submitted = Await(boards.PostScore(5, "week"));
    EXPECT_EQ(submitted->m_submissions.size(), 1U);
    EXPECT_EQ(submitted->m_error->m_description, "Bad Data on Leaderboard Response!");
    // Without a user there is no result at all, rather than one with an error in it.
    Service<UserService>().Logout();
    EXPECT_FALSE(Await(boards.PostScore(5, "week")));
}

TEST_F(ServiceTest, MatchesKnowTheirOpponents)
{
    using MatchMaking::MatchMakingService;
    auto& matches = StartSignedIn<MatchMakingService>({{"PublicUserState", "1.0"}, {"MatchMaking", "1.0"}});
    // The state set here is what the user's own score carries further down.
    Await(Service<PublicUserStateService>().SetCurrentUserState("mine"));
    m_server.TakeCalls();
    // The first match brings the details of its opponent, the second has none and so gets no
    // opponent. The user entry holds a rank alone, so id and state come from the signed-in user.
    m_server.Answer(
        "/match_making/v1/find_match_with_users",
        R"({"matches":[{"match_id":"m1","points_win":5,"valid_until":86400,"user_id":7,"alias":"Bea","score":3},
                       {"match_id":"m2"}],"user":{"rank":2}})");
    const auto found = Await(matches.FindMatchesWithUsers("week", {7, 9}));
    // The opponent ids go out as one text, "[7,9]", and not as a JSON list.
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(R"(/match_making/v1/find_match_with_users {"lb_name":"week","opponent_ids":"[7,9]",)"
                    R"("public_user_state":false,"public_user_storage":false})"));
    EXPECT_EQ(found.m_matches.at(0).m_opponent->m_userAlias, "Bea");
    // valid_until counts seconds from 1970, so 86400 is the start of the second day.
    EXPECT_EQ(found.m_matches.at(0).ExpiryDate(), Engine::DateTime::Parse("1970-01-02"));
    EXPECT_FALSE(found.m_matches.at(1).m_opponent);
    EXPECT_EQ(found.m_userScore->m_userId, 42);
    EXPECT_EQ(found.m_userScore->m_publicUserState, "mine");

    // The refreshed match brings new points but no opponent, so the opponent is taken over from
    // the matches passed in.
    m_server.Answer(
        "/match_making/v1/refresh_matches", R"({"matches":[{"match_id":"m1","points_win":6},{},{"match_id":"x"}]})");
    const auto refreshed = Await(matches.RefreshMatches(found.m_matches));
    EXPECT_EQ(refreshed.m_matches.at(0).m_pointsToWin, 6);
    EXPECT_EQ(refreshed.m_matches.at(0).m_opponent->m_userAlias, "Bea");
    // The back-end's error code comes through as the error of the result: 80001 here, 80002 for
    // the unknown leaderboard below.
    m_server.Answer("/match_making/v1/refresh_matches", R"({"error":{"code":80001,"message":""}})");
    EXPECT_EQ(Await(matches.RefreshMatches(found.m_matches)).ErrorCode(), Error::MatchInvalidMatch);
    m_server.TakeCalls();

    // A loss is sent as -1.
    EXPECT_EQ(
        SentBy(matches.SubmitResult("m1", MatchMakingService::SubmitResultType::Loss)),
        R"(/match_making/v1/submit_result {"match_id":"m1","result":-1,"num_lb_results":0})");
    m_server.Answer("/match_making/v1/find_matches", R"({"error":{"code":80002,"message":""}})");
    EXPECT_EQ(Await(matches.FindMatches("week")).ErrorCode(), Error::MatchInvalidLeaderboard);
}

// ---- What players get ----------------------------------------------------------------------------------------------

TEST_F(ServiceTest, AchievementsAreAwardedOnceToEachPlayer)
{
    auto& achievements = StartSignedIn<AchievementService>({{"Achievement", "2.0"}});
    m_server.Answer("/achievement/v2/user/list", R"({"data":[{"id":7,"name":"first"},5]})");
    // Awarding sends the achievement and then fetches the list again, so that the list held
    // locally includes it.
    EXPECT_TRUE(Await(achievements.AwardAchievementById(7)));
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(R"(/achievement/v2/user/add {"achievement_id":7})", "/achievement/v2/user/list {}"));
    // The list fetched before already has "first", so this succeeds without a request. The 5 in
    // that list was skipped, which leaves one achievement.
    EXPECT_TRUE(Await(achievements.AwardAchievementByName("first")));
    EXPECT_EQ(Await(achievements.GetUserAchievements()).size(), 1U);
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());

    // Another user must not inherit the list of the first, so the same award is sent again,
    // followed by a new list.
    SignIn(43);
    EXPECT_TRUE(Await(achievements.AwardAchievementById(7)));
    EXPECT_EQ(m_server.TakeCalls().size(), 2U);
}

TEST_F(ServiceTest, PollsLeaveOutWhatCannotBeRead)
{
    auto& polls = StartSignedIn<PollService>({{"Poll", "1.2"}});
    // The opening half of an entry, which ends in a comma so that the poll can follow. It serves
    // both polls.
    const std::string event =
        R"({"event":{"id":1,"name":"e","start_time":"2024-01-31T12:00:00Z","end_time":null,"data":"","meta":null},)";
    // The question of the second poll has no name, which drops that whole poll. In the first, the
    // id "5" is read as a number and the response 2 as text.
    m_server.Answer(
        "/poll/v1.2/all", R"({"polls":[)" + event +
                              R"("poll":{"id":"5","name":"p","completion_date":null,
                       "data":[{"language":"en","name":"Best ball?","responses":["red",2]}]}},)" +
                              event + R"("poll":{"id":6,"name":"p","data":[{"language":"en"}]}}]})");
    const auto all = Await(polls.GetAll());
    ASSERT_EQ(all.size(), 1U);
    EXPECT_EQ(all[0].m_poll.m_id, 5);
    EXPECT_THAT(all[0].m_poll.m_questions.at(0).m_responses, ElementsAre("red", "2"));

    m_server.TakeCalls();
    const char* question = R"({"language":"en","name":"q","responses":["a","b"],"results":[3,4]})";
    // The answer groups the questions by language. Two come from "en" and one from "fr", while "x"
    // is not a list and adds nothing.
    m_server.Answer("/poll/v1.2/user/vote", Engine::Format(R"({{"en":[{0},{0}],"x":5,"fr":[{0}]}})", question));
    EXPECT_EQ(Await(polls.Vote(1, {{"q", 0}})).size(), 3U);
    EXPECT_THAT(m_server.TakeCalls(), ElementsAre(R"(/poll/v1.2/user/vote {"event_id":1,"response":{"q":0}})"));
    EXPECT_EQ(SentBy(polls.GetUserResponse(1)), R"(/poll/v1.2/user/status {"event_id":1,"user_id":42})");
}

TEST_F(ServiceTest, PurchasesAndRewardsAreTold)
{
    StartSignedIn<RewardService>({{"Reward", "1.0"}, {"Receipt", "1.2"}, {"Receipt", "2.0"}, {"Subscription", "1.0"}});
    const Engine::JsonDictionary receipt{{"product", "coins"}};
    auto& receipts = Service<Receipt::ReceiptService>();
    EXPECT_EQ(
        SentBy(receipts.CloseProductReceipt(receipt)), R"(/receipt/v2/product/close {"receipt":{"product":"coins"}})");
    // A receipt given as text is sent with its transaction id, even an empty one; the dictionary
    // above goes without.
    EXPECT_EQ(
        SentBy(receipts.CloseProductReceipt("r", "")),
        R"(/receipt/v2/product/close {"receipt":"r","transaction_id":""})");
    EXPECT_EQ(
        SentBy(Service<Deprecated::V1_2::ReceiptService>().CloseReceipt("r")),
        R"(/receipt/v1.2/close {"receipt":"r"})");
    EXPECT_EQ(
        SentBy(Service<Subscription::SubscriptionService>().RequestPaymentDiscountInfo("p", "o", "b")),
        R"(/subscription/v1/sign {"product":"p","offer":"o","bundle_id":"b"})");

    // The rank 2.0 is read as the whole number 2. The 5 is no item and is skipped, so the item
    // with the amount of 100 comes first.
    m_server.Answer("/reward/award", R"({"guid":"g","lb_min_rank":2.0,"items":[5,{"type":1,"amount":100}]})");
    const auto claimed = Await(Service<RewardService>().ClaimReward("g"));
    EXPECT_EQ(claimed.m_reward->m_minRank, 2);
    EXPECT_EQ(claimed.m_reward->m_items.at(0).m_quantity, 100);
    m_server.Answer("/reward/award", R"({"error":{"code":30011,"message":""}})");
    EXPECT_EQ(
        Await(Service<RewardService>().ClaimReward("g")).m_responseStatus->m_responseErrorCode,
        Error::RewardAlreadyClaimed);
}
