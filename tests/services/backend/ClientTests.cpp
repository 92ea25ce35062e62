#include "engine/json/JSON.h"
#include "packages/core/text/GZip.h"
#include "packages/orvane/services/AchievementService.h"
#include "packages/orvane/services/ConsentService.h"
#include "packages/orvane/services/LeaderboardService.h"
#include "packages/orvane/services/LimitedTimeEventService.h"
#include "packages/orvane/services/MatchMakingService.h"
#include "packages/orvane/services/MessagingService.h"
#include "packages/orvane/services/PollService.h"
#include "packages/orvane/services/ReceiptService.h"
#include "packages/orvane/services/RemoteConfigService.h"
#include "packages/orvane/services/RewardService.h"
#include "packages/orvane/services/SubscriptionService.h"
#include "packages/orvane/services/TimeService.h"
#include "packages/orvane/users/AuthService.h"
#include "packages/orvane/users/BlobService.h"
#include "packages/orvane/users/PrivateUserStateService.h"
#include "packages/orvane/users/PublicUserStateService.h"
#include "services/backend/server/LocalServer.h"
#include "tests/services/backend/Phone.h"
#include "tools/servers/ServerProcess.h"

#include <gtest/gtest.h>
#include <unistd.h>

using namespace Orvane;

namespace
{

// The game's own client, through every service.
class ClientTest : public testing::Test
{
protected:
    ClientTest()
    {
        m_ann.SignIn();
        m_bob.SignIn();
    }

    // Providers give new tokens and signatures for each login: here they begin with the player's id, or are "forged".
    static std::optional<std::string> AskProvider(std::string_view type, const Engine::JsonDictionary& payload)
    {
        if (payload.Get<std::string>("netflixAccessToken") == "forged")
            return {};
        const char* id = type == "netflix" ? "gamerProfileId" : type == "apple_game_centre" ? "player_id" : "token";
        const auto shown = payload.Get<std::string>(id);
        return shown.substr(0, shown.find(' '));
    }

    Backend::LocalServer m_server{Backend::ServerSettings{.m_askProvider = AskProvider}};
    Phone m_ann{m_server.Deployment()};
    Phone m_bob{m_server.Deployment()};
};

} // namespace

TEST_F(ClientTest, KnowsItsUser)
{
    auto& users = m_ann.Service<UserService>();
    const std::int64_t id = m_ann.User().m_orvaneId;
    EXPECT_TRUE(m_ann.User().IsAnonymous());
    EXPECT_EQ(m_ann.Await([&] { return users.ChangeCurrentUserAlias("Ann"); }).m_user->m_alias, "Ann");
    EXPECT_TRUE(m_ann.Await([&] { return users.UpdateCurrentFriends(); }).m_success);

    // The token that the device keeps stays good, whatever else leads to the account.
    EXPECT_TRUE(m_ann.Await([&] { return users.AttachService("google", "g"); }).m_success);
    EXPECT_EQ(m_ann.User().PrimaryAuthService()->m_token, m_ann.m_token);
    EXPECT_TRUE(m_ann.Await([&] { return users.UpgradeUser("facebook", "f"); }).m_success);
    EXPECT_FALSE(m_ann.User().IsAnonymous());
    EXPECT_EQ(
        m_bob.Await([&] { return m_bob.Service<UserService>().Login("google", "g later"); }).m_user->m_orvaneId, id);
    const auto refused = m_bob.Await([&] { return m_bob.Service<UserService>().Login("facebook", "?"); });
    EXPECT_EQ(refused.m_responseStatus->m_responseErrorCode, Error::InvalidFacebookToken);

    auto& accounts = m_bob.Service<AuthService>();
    auto& bobs = m_bob.Service<UserService>(); // Which hands over to it.
    const auto netflix = AuthIdentity::FromNetflix("profile", "token");
    const auto created = m_bob.Await([&] { return accounts.Create(netflix); });
    ASSERT_TRUE(created);
    EXPECT_FALSE(m_bob.Await([&] { return bobs.CreateNetflixUser("profile", "token"); }));
    const auto login = m_bob.Await([&] { return bobs.LoginNetflix("profile", "later", "android"); });
    ASSERT_TRUE(login);
    EXPECT_EQ(login->m_user->m_orvaneId, created->m_orvaneId);
    EXPECT_TRUE(login->m_lastSeen && login->m_firstSeen);
    EXPECT_EQ(login->m_sessionCount, 1);
    EXPECT_FALSE(
        m_bob.Await([&] { return accounts.Login(AuthIdentity::FromNetflix("profile", "forged"), "android"); }));
    EXPECT_FALSE(m_bob.Await([&] { return m_bob.Service<UserService>().Login("netflix", "profile"); }).m_success);
    const auto apple = AuthIdentity::FromAppleGameCentre({"url", "bundle", "player", 1, "salt", "signature"});
    EXPECT_EQ(m_bob.Await([&] { return accounts.Attach(apple); })->m_authType, "apple_game_centre");
    const AuthIdentity::AppleGameCentreParams later{"url", "bundle", "player", 2, "pepper", "other"};
    EXPECT_EQ(m_bob.Await([&] { return bobs.Login(later); })->m_user->m_orvaneId, m_bob.User().m_orvaneId);
    EXPECT_TRUE(m_bob.Await([&] { return accounts.Upgrade(AuthIdentity::FromToken("facebook", "f2")); }));
    EXPECT_TRUE(m_bob.Await([&] { return accounts.Friends(); }));
    EXPECT_TRUE(m_bob.Await([&] { return accounts.FindUsers("odin1_id", "none"); })->empty());
}

TEST_F(ClientTest, StaysSignedInHoweverOftenItsPlayerStartsElsewhere)
{
    m_bob.m_token = m_ann.m_token;
    for (int i = 0; i < 10; ++i)
    {
        m_bob.Do([this] { m_bob.Service<UserService>().Logout(); });
        m_bob.SignIn();
    }
    EXPECT_TRUE(m_ann.Await([this] { return m_ann.Service<UserService>().ChangeCurrentUserAlias("Ann"); }).m_success);
}

TEST_F(ClientTest, FindsWhatTheBackEndServesToAll)
{
    EXPECT_EQ(m_ann.Do(TimeService::ServerTimeReliability), TimeService::Reliability::TimeReliable);

    auto& config = m_ann.Service<RemoteConfigService>();
    for (const bool forced : {true, false})
        EXPECT_TRUE(m_ann.Await([&] { return config.RequestLatestConfig(forced); }));
    for (const char* name : {"KeyValueConfig", "Season", "ProductCatalogue"})
        EXPECT_TRUE(config.GetResource(name) && !config.GetResource(name)->ResourceData().Empty()) << name;
    const std::string tables = config.GetResource("balancing_data")->GetResourceValue("data");
    EXPECT_TRUE(Engine::JSON::Parse(Core::DeGZIPData(tables)).As<Engine::JsonDictionary>()->ContainsKey("Chests"));

    auto& consents = m_ann.Service<ConsentService>();
    EXPECT_EQ(m_ann.Await([&] { return consents.CheckConsentStatus(); })->m_regulatorySchemeId, "ad_do_not_sell");
    EXPECT_TRUE(m_ann.Await([&] { return consents.UpdateConsent(ConsentAction::OptIn); }));
    const auto consent = m_ann.Await([&] { return consents.CheckConsentStatus(); });
    EXPECT_EQ(consent->m_status, ConsentStatus::Provided);
    EXPECT_EQ(consent->m_userAction, ConsentAction::OptIn);

    auto& polls = m_ann.Service<PollService>();
    const auto open = m_ann.Await([&] { return polls.GetAll(); });
    ASSERT_EQ(open.size(), 1U);
    EXPECT_FALSE(open[0].m_poll.m_completionDate);
    const std::string question = open[0].m_poll.m_questions.at(0).m_name;
    const auto results = m_ann.Await([&] { return polls.Vote(1, {{question, 2}}); });
    EXPECT_EQ(results.at(0).m_results, (std::vector{0, 0, 1}));
    EXPECT_EQ(
        m_bob.Await([&] { return m_bob.Service<PollService>().GetResult(1); }).at(0).m_results, results[0].m_results);
    EXPECT_EQ(m_ann.Await([&] { return polls.GetUserResponse(1); }).at(0).m_results, results[0].m_results);
    EXPECT_TRUE(m_ann.Await([&] { return polls.GetAll(); })[0].m_poll.m_completionDate);

    auto& achievements = m_ann.Service<AchievementService>();
    EXPECT_EQ(m_ann.Await([&] { return achievements.GetAllAchievements(); }).size(), 3U);
    EXPECT_TRUE(m_ann.Await([&] { return achievements.AwardAchievementByName("first_goal"); }));
    EXPECT_EQ(m_ann.Await([&] { return achievements.GetUserAchievements(true); }).at(0).m_name, "first_goal");

    auto& receipts = m_ann.Service<Receipt::ReceiptService>();
    const Engine::JsonDictionary receipt{{"purchaseToken", "p"}};
    EXPECT_TRUE(m_ann.Await([&] { return receipts.CloseProductReceipt(receipt, "t"); }).m_isSuccessful);
    EXPECT_EQ(m_ann.Await([&] { return receipts.CloseProductReceipt(receipt); }).ErrorCode(), Error::ReceiptConsumed);
    auto& oldReceipts = m_ann.Service<Deprecated::V1_2::ReceiptService>();
    EXPECT_TRUE(m_ann.Await([&] { return oldReceipts.CloseReceipt("another"); }));

    auto& subscriptions = m_ann.Service<Subscription::SubscriptionService>();
    EXPECT_TRUE(
        m_ann.Await([&] { return subscriptions.RequestPaymentDiscountInfo("coin_pack_1", "default", "b"); }).m_success);
}

TEST_F(ClientTest, SharesWhatPlayersTellEachOther)
{
    const std::int64_t ann = m_ann.User().m_orvaneId;
    const auto publish = [&]<class Service>(Service& own, Service& others)
    {
        EXPECT_TRUE(m_ann.Await([&] { return own.SetCurrentUserState("hello"); }));
        EXPECT_EQ(m_bob.Await([&] { return others.FetchStates({ann, 5}); }).m_states.at(0).m_state, "hello");
    };
    publish(m_ann.Service<PublicUserStateService>(), m_bob.Service<PublicUserStateService>());
    publish(m_ann.Service<PublicUserStorageService>(), m_bob.Service<PublicUserStorageService>());

    auto& inbox = m_ann.Service<MessagingService>();
    EXPECT_TRUE(m_ann.Await([&] { return inbox.RefreshMessages("android"); }));
    const std::size_t forAll = inbox.AllMessages().size(); // Today.
    const UserMessage message{ann, Engine::JsonDictionary{{"text", "hi"}}, MessageTypes(7), 60};
    EXPECT_TRUE(m_bob.Await([&] { return m_bob.Service<MessagingService>().SendUserMessage(message); }));
    EXPECT_TRUE(m_ann.Await([&] { return inbox.RefreshMessages("android"); }));
    ASSERT_EQ(inbox.AllMessages().size(), forAll + 1);
    const auto received = inbox.AllMessages().back();
    EXPECT_EQ(received->m_data->Get<std::string>("text"), "hi");
    EXPECT_TRUE(m_ann.Await([&] { return received->MarkMessageRead(); }));
    EXPECT_TRUE(m_ann.Await([&] { return inbox.RefreshMessages(); }));
    EXPECT_EQ(inbox.AllMessages().size(), forAll);
    auto& firstInbox = m_ann.Service<Deprecated::V1::MessagingService>();
    EXPECT_TRUE(m_ann.Await([&] { return firstInbox.RefreshMessages(); }));
    EXPECT_EQ(firstInbox.Messages().size(), forAll + 1);
    EXPECT_TRUE(m_ann.Await([&] { return firstInbox.Messages().back()->MarkMessageRead(); }));
    auto& secondInbox = m_ann.Service<Deprecated::V1_1::MessagingService>();
    EXPECT_TRUE(m_ann.Await([&] { return secondInbox.RefreshMessages(); }));
    EXPECT_EQ(secondInbox.AllMessages().size(), forAll);

    auto& blobs = m_ann.Service<BlobService>();
    const auto cloud = m_ann.Await([&] { return m_ann.Service<AWSServicesService>().LoginToCognito(); });
    const auto first = m_ann.Await([&] { return blobs.GetNewBlob("replay", *cloud); });
    const auto second = m_ann.Await([&] { return blobs.GetNewBlob("replay", *cloud); });
    EXPECT_EQ(m_ann.Await([&] { return blobs.GetBlobs(""); })->size(), 2U);
    EXPECT_TRUE(m_ann.Await([&] { return blobs.DeleteBlobs("replay", {}, BlobService::Ids{second->m_id}); }));
    EXPECT_EQ(m_ann.Await([&] { return blobs.GetBlobs("replay"); })->at(0).m_path, second->m_path);
}

TEST_F(ClientTest, ComparesPlayers)
{
    auto& boards = m_ann.Service<Leaderboard::LeaderboardService>();
    const Leaderboard::LeaderboardId weekly{.m_name = "weekly_points"};
    EXPECT_EQ(m_ann.Await([&] { return boards.Submit(weekly, 20, "how"); })->m_rank, 1);
    auto& oldBoards = m_bob.Service<Deprecated::V1_1::LeaderboardService>();
    EXPECT_EQ(m_bob.Await([&] { return oldBoards.Submit(weekly, 10); })->m_rank, 2);
    const auto scores =
        m_bob.Await([&] { return oldBoards.GetScores(weekly, {.m_type = Leaderboard::ScoreRequestType::Leaders}); });
    ASSERT_EQ(scores->m_scores.size(), 2U);
    EXPECT_EQ(scores->m_scores[0].m_scoreMetadata, "how");
    EXPECT_TRUE(scores->m_leaderboardInfo.m_resetUtcTime);
    auto& firstBoards = m_ann.Service<Deprecated::V1::LeaderboardService>();
    EXPECT_FALSE(m_ann.Await([&] { return firstBoards.PostScore(30, "weekly_points"); })->m_error);
    const auto ranks = m_ann.Await([&] { return firstBoards.RequestLeaderboardRanks({2}, "weekly_points"); });
    EXPECT_EQ(ranks->m_scores.at(0).m_userId, m_bob.User().m_orvaneId);
    EXPECT_FALSE(ranks->IsExpired());

    auto& matches = m_bob.Service<MatchMaking::MatchMakingService>();
    const auto found = m_bob.Await([&] { return matches.FindMatches("weekly_points"); });
    ASSERT_EQ(found.m_matches.size(), 1U);
    EXPECT_EQ(found.m_userScore->m_score, 10);
    EXPECT_EQ(
        m_bob.Await([&] { return matches.RefreshMatches(found.m_matches); }).m_matches.at(0).m_opponent->m_score, 30);
    const auto won = m_bob.Await(
        [&]
        {
            return matches.SubmitResult(
                found.m_matches[0].m_matchId, MatchMaking::MatchMakingService::SubmitResultType::Win, 5);
        });
    EXPECT_EQ(won.m_userPointsWon, 10);
    EXPECT_EQ(won.m_leaderboard->m_scores.size(), 2U);
    const std::vector<std::int64_t> self{m_bob.User().m_orvaneId};
    EXPECT_EQ(
        m_bob.Await([&] { return matches.FindMatchesWithUsers("weekly_points", self); }).ErrorCode(),
        Error::MatchInvalidOpponent);

    auto& events = m_ann.Service<LimitedTimeEventService>();
    EXPECT_EQ(m_ann.Await([&] { return events.GetCurrentEventsUnAuthed(); })->size(), 1U);
    EXPECT_TRUE(m_ann.Await([&] { return events.GetUpcomingEventsUnAuthed(); })->empty());
    EXPECT_EQ(m_ann.Await([&] { return events.GetPastEventsUnAuthed(0, 0); })->size(), 1U);
    for (int i = 0; i < 2; ++i) // The second time it is known and unchanged.
        EXPECT_EQ(m_ann.Await([&] { return events.RefreshEvents({1}); })->at(0).m_leaderboards.size(), 1U);
    EXPECT_EQ(m_ann.Await([&] { return events.SubmitScoreForEvent(1, 7); })->m_submissions.at(0).m_rank, 1);
    EXPECT_EQ(m_ann.Await([&] { return events.GetRankedRewardData(1); })->m_reward->m_items.size(), 1U);

    auto& rewards = m_ann.Service<RewardService>();
    const auto refused = m_ann.Await([&] { return rewards.ClaimReward("?"); });
    EXPECT_EQ(refused.m_responseStatus->m_responseErrorCode, Error::RewardNotValid);
    EXPECT_EQ(m_ann.Await([&] { return rewards.CreateReward(m_ann.User().m_orvaneId, {}); }), "");
}

TEST_F(ClientTest, KeepsEveryAcknowledgedEditOfTwoDevices)
{
    using State = PrivateUserStateService;
    m_bob.m_token = m_ann.m_token;
    m_bob.SignIn();
    for (Phone* phone : {&m_ann, &m_bob})
        phone->Do([phone] { phone->Service<State>().InitialiseLocalData(); });

    // Whoever comes too late takes the other's document, and adds the edit to that.
    int conflicts = 0;
    const auto edit = [&conflicts](Phone& phone, const std::string& key)
    {
        auto& state = phone.Service<State>();
        for (;;)
        {
            phone.Do([&] { state.SetUserStateData(key, true); });
            if (phone.Await([&] { return state.Synchronise(false); }).m_success)
                return;
            ++conflicts;
            EXPECT_TRUE(phone.Await([&] { return state.Resolve(State::ResolveChoice::Server); }).m_success);
        }
    };
    for (int i = 0; i < 5; ++i)
    {
        edit(m_ann, "ann" + std::to_string(i));
        edit(m_bob, "bob" + std::to_string(i));
    }
    EXPECT_EQ(conflicts, 9);
    auto& state = m_ann.Service<State>();
    EXPECT_TRUE(m_ann.Await([&] { return state.Synchronise(true); }).m_success);
    EXPECT_EQ(state.LocalData().Count(), 10U);
}

TEST(KilledServerTest, PhonesGoOnWithTheirSessions)
{
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / ("killed" + std::to_string(getpid()));
    const auto start = [&folder](const std::string& port)
    {
        return std::make_unique<Tools::ServerProcess>(
            "backend", std::vector<std::string>{"--port", port, "--data", folder});
    };
    std::unique_ptr<Tools::ServerProcess> server = start("0");
    const Deployment deployment = Deployment::Read(folder / "deployment.json");
    Phone phone(deployment);
    phone.SignIn();
    auto& state = phone.Service<PrivateUserStateService>();
    phone.Do([&state] { state.InitialiseLocalData(); });
    const auto save = [&](int coins)
    {
        phone.Do([&] { state.SetUserStateData("coins", coins); });
        return phone.Await([&state] { return state.Synchronise(false); }).m_success;
    };
    EXPECT_TRUE(save(1));
    server->Kill();
    EXPECT_FALSE(save(2));
    server = start(deployment.m_serverURL.substr(deployment.m_serverURL.rfind(':') + 1));
    EXPECT_TRUE(save(3));

    // Nor does another device miss anything.
    Phone other(deployment);
    other.m_token = phone.m_token;
    other.SignIn();
    auto& copy = other.Service<PrivateUserStateService>();
    other.Do([&copy] { copy.InitialiseLocalData(); });
    EXPECT_TRUE(other.Await([&copy] { return copy.Synchronise(false); }).m_success);
    EXPECT_EQ(copy.LocalData(), (Engine::JsonDictionary{{"coins", 3}}));

    // If it edits too late, it hears of the latest edit, and can still have its own.
    EXPECT_TRUE(save(4));
    other.Do([&copy] { copy.SetUserStateData("coins", 5); });
    EXPECT_FALSE(other.Await([&copy] { return copy.Synchronise(false); }).m_success);
    EXPECT_TRUE(save(6));
    const auto keepOwn = [&copy] { return copy.Resolve(PrivateUserStateService::ResolveChoice::Client); };
    EXPECT_FALSE(other.Await(keepOwn).m_success);
    EXPECT_EQ(copy.ServerData(), (Engine::JsonDictionary{{"coins", 6}}));
    EXPECT_TRUE(other.Await(keepOwn).m_success);
    std::filesystem::remove_all(folder);
}
