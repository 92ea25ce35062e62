/*
 * Drives a Server inside the test process through Peer objects, which post JSON to its paths, and
 * checks the replies, often just by their error number. BackendTest brings a server and two
 * signed-in players, while OperatorTest brings only a folder and a clock, so that its tests can
 * start, stop and damage servers themselves and open the database beside them. Time comes from a
 * virtual clock that a test moves by hand. Requests of one test build on each other, so their
 * order matters, and a jump of a month or more means that players must sign in again before they
 * go on.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/cryptography/Cryptography.h"
#include "packages/store/ProductCatalogue.h"
#include "services/backend/server/Call.h"
#include "services/backend/server/Ids.h"
#include "services/backend/server/Limits.h"
#include "services/backend/storage/Database.h"
#include "tests/services/backend/Peer.h"
#include "tools/servers/RandomCall.h"

#include <fstream>
#include <random>
#include <ranges>
#include <set>

#include <gtest/gtest.h>
#include <unistd.h>

using namespace Backend;
using Engine::JSON;
using Engine::JsonDictionary;
using Engine::JsonList;
using Tools::SignedRequest;

namespace
{

constexpr std::chrono::hours Day{24};

// GoogleTest makes a new one for each test, so users, scores and purchases of one test are unknown
// to the next. Members are built in the order they are declared: the clock, the server that reads
// it, then the players who sign in to that server. They go in reverse, so the clock outlives the
// server.
class BackendTest : public testing::Test
{
protected:
    // Tests move it while the server runs, and the server notices. The fixed start keeps what
    // depends on dates, such as whether an event is still open, the same on each run.
    Engine::VirtualClockSource m_clock{
        Engine::DateTime::FromParts({2026, 6, 1, 12, 0, 0, 0}, Engine::DateTime::Kind::Utc)};
    // Takes the place of the sign-in providers. A token of "?" is refused; otherwise the account
    // is named by token and player_id joined together, so {"token": "f"} gives "f" and
    // {"player_id": "a"} gives "a". The first argument is ignored, so equal tokens get equal names
    // whatever it is.
    static std::optional<std::string> AskProvider(std::string_view, const JsonDictionary& shown)
    {
        const auto token = shown.Get<std::string>("token");
        return token == "?" ? std::nullopt : std::optional(token + shown.Get<std::string>("player_id"));
    }

    // The least version is what makes a client that says 0.9.9 fail in TellsWhyItRefuses.
    Server m_server{{.m_leastVersion = "1.0", .m_askProvider = AskProvider}, m_clock};
    Peer m_ann = Peer::SignedIn(m_server);
    Peer m_bob = Peer::SignedIn(m_server);
};

// Comparing a whole reply as text also catches members that shouldn't be in it, which looking up
// single ones would miss.
std::string Text(const JsonDictionary& reply)
{
    return JSON::Serialise(reply);
}

} // namespace

// Ann first takes some things for herself; then Bob runs through a table of requests that must
// each fail with one particular number. None of them may end his session, as the later rows need
// it.
TEST_F(BackendTest, TellsWhyItRefuses)
{
    // Without its braces, so that it can be a whole request on its own once they are put around
    // it. Three rows of the table use it again, and rely on Ann having attached it.
    const std::string credentials = R"("type": "facebook", "payload": {"token": "f"})";
    m_ann.Post("/user/v1/attach", "{" + credentials + "}");
    m_ann.Post("/user/v1/attach", R"({"type": "apple_game_centre", "payload": {"player_id": "a"}})");
    // Bob can add this achievement as far as the server is concerned, as they are counted for each
    // player. Only Ann's second try at the end collides with it.
    m_ann.Post("/achievement/v2/user/add", R"({"achievement_id": 1})");
    // Here the receipt is an object, while /receipt/v1.2/close takes it as text that holds JSON.
    // The row with the same purchaseToken expects the two to be recognised as one purchase.
    m_ann.Post("/receipt/v2/product/close", R"({"receipt": {"purchaseToken": "p"}})");

    struct Case
    {
        std::string m_path;
        std::string m_arguments;
        int m_error;
    };
    const Case cases[] = {
        {"/user/login/login", R"({"login": {"type": "guid", "token": "?"}})", 50001},
        {"/user/login/login", R"({"login": {"type": "facebook", "token": "?"}})", 1201},
        {"/user/login/login", R"({"login": {"type": "google", "token": "?"}})", 1210},
        {"/user/login/login", R"({"login": {"type": "pigeon", "token": "?"}})", 1000},
        {"/user/login/create", R"({"login": {"type": "guid", "token": "0"}})", 50003},
        {"/user/v1/create", "{" + credentials + "}", 50003},
        {"/user/v1/create", R"({"type": "apple_game_centre", "payload": {"player_id": "a"}})", 40001},
        {"/user/v1/attach", "{" + credentials + "}", 50002},
        {"/user/v1/attach", R"({"type": "guid", "payload": {"token": "0"}})", 50002},
        {"/user/v1/upgrade", "{" + credentials + "}", 50004},
        {"/user/alias", R"({"alias": ""})", 1000},
        {"/user/alias", R"({"alias": 5})", 1000},
        {"/user/alias", R"({"alias": "  "})", 1000},
        {"/user/alias", R"({"alias": "\u3000\u200b"})", 1000},
        {"/blob/get_new", R"({"type": "t", "aws_identity": "player:1"})", 120001},
        {"/reward/award", R"({"guid": "?"})", 30010},
        {"/reward/create", R"({"reward": {"user": 1000, "amount": 1, "item": 1, "data": ""}})", 30010},
        {"/inbox/v1.1/set_read/user", R"({"id": 1})", 110002},
        {"/inbox/v1.1/set_read/alliance", R"({"id": 1})", 110002},
        {"/inbox/v1.1/send_message/user", R"({"content": {}, "type": 7, "user_id": 5, "expiry_mins": 1})", 110001},
        {"/inbox/v1.1/send_message/user", R"({"content": {}, "type": 1, "user_id": 1000, "expiry_mins": 1})", 110003},
        {"/receipt/v1.2/close", R"({"receipt": null})", 140011},
        {"/receipt/v1.2/close", R"({"receipt": "{\"purchaseToken\": \"p\"}"})", 140010},
        {"/subscription/v1/sign", R"({"product": "coins1", "offer": "?", "bundle_id": "b"})", 1500},
        {"/consent/v1/update", R"({"action": "none", "platform": "android"})", 1000},
        {"/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": "1"})", 100001},
        {"/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": 9223372036854775807})", 100001},
        {"/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": 1, "partition": 1})", 100002},
        {"/leaderboard/v2/score/submit", R"({"lb_name": "?", "score": 1})", 100002},
        {"/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": 1e30})", 1000},
        {"/event/v1/submit_score", R"({"event_id": 9, "score": 1})", 130001},
        {"/match_making/v1/find_matches", R"({"lb_name": "?"})", 80002},
        {"/match_making/v1/find_match_with_users", R"({"lb_name": "weekly_points", "opponent_ids": "[1]"})", 80003},
        {"/match_making/v1/find_match_with_users", R"({"lb_name": "weekly_points", "opponent_ids": "[\"\\uXY\"]"})",
         1000},
        {"/match_making/v1/submit_result", R"({"match_id": "?", "result": 1})", 80001},
        {"/achievement/v2/user/add", "{}", 190002},
        {"/achievement/v2/user/add", R"({"achievement_id": 99})", 190001},
        {"/poll/v1.2/results", R"({"event_id": 99})", 130001},
        {"/poll/v1.2/user/status", R"({"event_id": 1, "user_id": 1000})", 1000},
        {"/poll/v1.2/user/vote", R"({"event_id": 1, "response": {"?": 0}})", 1000},
        {"/nowhere", "{}", 1000},
    };
    for (const Case& each : cases)
    {
        const JsonDictionary reply = m_bob.Post(each.m_path, each.m_arguments);
        EXPECT_EQ(Peer::ErrorOf(reply), each.m_error) << each.m_path << ' ' << each.m_arguments << ' ' << Text(reply);
    }
    // Ann got it by its number above and now asks by its name. Both must lead to the same
    // achievement, or this would be a first time and succeed.
    EXPECT_EQ(Peer::ErrorOf(m_ann.Post("/achievement/v2/user/add", R"({"achievement_name": "first_goal"})")), 190000);

    // The peer sends this with its later requests, so Bob is of no more use in this test.
    m_bob.m_version = "0.9.9";
    EXPECT_EQ(Peer::ErrorOf(m_bob.Post("/time")), 1150);
    // This peer never signed in and gets 1100, whereas a session that has run out gives 1101, as
    // Ann sees next.
    EXPECT_EQ(Peer::ErrorOf(Peer(m_server).Post("/user/state/load")), 1100);
    // Longer than a session lasts. Her token is still good, so signing in again is enough to go
    // on.
    m_clock.Advance(31 * Day);
    EXPECT_EQ(Peer::ErrorOf(m_ann.Post("/user/state/load")), 1101);
    m_ann.SignIn();
    EXPECT_EQ(Peer::ErrorOf(m_ann.Post("/user/state/load")), 0);
}

// Sends requests whose nonce, signature or text is wrong in one way or another. A nonce travels
// twice, beside the message and within it, and the two must agree.
TEST_F(BackendTest, TakesNothingForged)
{
    const std::string nonce = SignedRequest::MakeNonce();
    // Writes the message by hand instead of leaving it to Post, so that the nonce within it can
    // differ from the one given to Send. The text goes in as it is, without escaping, which lets
    // broken escapes through to the server. Doubled braces are how Format writes a single one.
    const auto alias = [&](std::string_view text, std::string_view inMessage)
    {
        return Engine::Format(
            R"({{"alias":"{0}","session_id":"{1}","app_version":"1.0","nonce":"{2}"}})", text, m_ann.m_session,
            inMessage);
    };
    EXPECT_EQ(Text(m_ann.Send("/user/alias", nonce, alias("Ann", nonce))), R"({"alias":"Ann"})");
    // Every byte is the same as before, so only the remembered nonce can be the reason.
    EXPECT_EQ(Peer::ErrorOf(m_ann.Send("/user/alias", nonce, alias("Ann", nonce))), 1000);

    // Also a request that was refused can't be sent again.
    const std::string second = SignedRequest::MakeNonce();
    // The empty alias is refused, but the nonce is used up all the same. If it were taken only on
    // success, the next line would set the alias to Eve.
    EXPECT_EQ(Peer::ErrorOf(m_ann.Send("/user/alias", second, alias("", second))), 1000);
    EXPECT_EQ(Peer::ErrorOf(m_ann.Send("/user/alias", second, alias("Eve", second))), 1000);

    // The first is a good message whose inner nonce belongs to another request. The two with
    // escapes also carry a nonce other than the one they are sent with. The last three are no
    // dictionary at all: nothing, a list and null.
    const std::string malformed[] = {
        alias("Eve", nonce),
        alias(R"(\ud800 )", SignedRequest::MakeNonce()),
        alias(R"(\uXYZ)", SignedRequest::MakeNonce()),
        "",
        "[]",
        "null"};
    for (const std::string& message : malformed)
        EXPECT_EQ(Peer::ErrorOf(m_ann.Send("/user/alias", SignedRequest::MakeNonce(), message)), 1000) << message;
    // Now both nonces agree, so that half of a surrogate pair is the only thing left to refuse. In
    // the list above the nonces differed, which would have been reason enough.
    const std::string half = SignedRequest::MakeNonce();
    EXPECT_EQ(Peer::ErrorOf(m_ann.Send("/user/alias", half, alias(R"(\ud800 )", half))), 1000);

    // A path takes requests in one way only: the alias needs a signature, while /event/v1/current
    // answers without one and refuses a signed request.
    EXPECT_EQ(Peer::ErrorOf(m_ann.PostUnsigned("/user/alias", alias("Eve", ""))), 1000);
    EXPECT_EQ(Peer::ErrorOf(m_ann.PostUnsigned("/event/v1/current", "{}")), 0);
    EXPECT_EQ(Peer::ErrorOf(m_ann.Post("/event/v1/current")), 1000);

    // Any damage to a request shows.
    Peer deployed(m_server);
    // These go straight to Answer, past everything that Peer adds, with 0 to 199 opening braces as
    // the message. Each reply is read as a dictionary without a check, so the server has to answer
    // with proper JSON even here.
    for (std::size_t size = 0; size < 200; ++size)
        EXPECT_EQ(
            Peer::ErrorOf(
                *JSON::Deserialise(m_server.Answer({"/time", nonce, "", std::string(size, '{')})).As<JsonDictionary>()),
            1000);
    // All the refusals have cost Ann neither her session nor her right to change the alias.
    EXPECT_EQ(Text(m_ann.Post("/user/alias", R"({"alias": "Ann"})")), R"({"alias":"Ann"})");
}

// A device names the version its edit is based on. If that is still the stored one, the edit is
// kept under a new version; if not, the reply carries what is stored as "conflict" and nothing
// changes.
TEST_F(BackendTest, KeepsEditsOfSeveralDevices)
{
    // Gives "" if the reply lacks the member, so a refusal or a conflict can't be mistaken for a
    // state that was stored.
    const auto version = [](const JsonDictionary& reply, std::string_view member)
    {
        const auto* state = reply.Find<JsonDictionary>(member);
        return state ? state->Get<std::string>("version") : "";
    };
    // An empty base stands for a device that has seen no state yet, as on the first call below.
    const auto update = [&](std::string_view path, std::string_view base, int coins)
    {
        return m_ann.Post(
            path, Engine::Format(R"({{"state": {{"version": "{0}", "data": {{"coins": {1}}}}}}})", base, coins));
    };
    EXPECT_EQ(Text(m_ann.Post("/user/state/load")), R"({"state":{}})");
    const std::string first = version(update("/user/state/update", "", 1), "state");
    const std::string second = version(update("/user/state/update", first, 2), "state");
    EXPECT_NE(first, second);

    // The other device still has the first version.
    const std::string stored = Engine::Format(R"({{"version":"{0}","data":{{"coins":2}}}})", second);
    // Both paths get 3 coins on top of the outdated first version. The 2 coins in the reply show
    // that neither wrote anything, and resolving is no way round the version check.
    for (const std::string path : {"/user/state/update", "/user/state/resolve"})
        EXPECT_EQ(Text(update(path, first, 3)), R"({"conflict":)" + stored + "}");
    // The base is outdated here too, but the data equal what is stored. It counts as done and
    // keeps its version, so a device that missed the reply can simply repeat its request.
    EXPECT_EQ(version(update("/user/state/update", first, 2), "state"), second); // The same again.
    EXPECT_EQ(Text(m_ann.Post("/user/state/load")), R"({"state":)" + stored + "}");
    // Based on the present version, a resolve is stored; a conflict would give "" here.
    EXPECT_NE(version(update("/user/state/resolve", second, 3), "state"), "");
    EXPECT_EQ(Text(m_bob.Post("/user/state/load")), R"({"state":{}})");
}

// One weekly board is used from start to end: scores come in, are read in several ways, are moved
// by a match and vanish with the week. Each expectation depends on the scores left by the steps
// before.
TEST_F(BackendTest, RanksScores)
{
    // Puts rank, score and whether it is a new best into one text, such as "1 10 True". The score
    // is the player's best and not the one just sent: 5 after 20 gives "1 20 False".
    const auto submit = [](Peer& peer, int score)
    {
        const JsonDictionary reply = peer.Post(
            "/leaderboard/v2/score/submit", Engine::Format(R"({{"lb_name": "weekly_points", "score": {0}}})", score));
        const auto& submission = *reply.Find<JsonList>("submissions")->front().As<JsonDictionary>();
        return Engine::Format(
            "{0} {1} {2}", submission.Get<int>("rank"), submission.Get<int>("score"),
            submission.Get<bool>("highscore"));
    };
    // At most two entries come back, each written as "rank:score " with a space behind it. The
    // member can be chosen because "all_top_with_user" puts the player's surroundings into a list
    // of their own.
    const auto read = [](Peer& peer, std::string_view type, std::string_view member = "scores")
    {
        const JsonDictionary reply = peer.Post(
            "/leaderboard/v2/score/get",
            Engine::Format(R"({{"lb_name": "weekly_points", "lb_type": "{0}", "limit_results": 2}})", type));
        std::string scores;
        for (const auto& entry : *reply.Find<JsonList>(member))
            scores += Engine::Format(
                "{0}:{1} ", entry.As<JsonDictionary>()->Get<int>("rank"),
                entry.As<JsonDictionary>()->Get<int>("score"));
        return scores;
    };
    EXPECT_EQ(submit(m_ann, 10), "1 10 True");
    EXPECT_EQ(submit(m_bob, 10), "2 10 True"); // Who had it first is ahead.
    EXPECT_EQ(submit(m_bob, 20), "1 20 True");
    EXPECT_EQ(submit(m_bob, 5), "1 20 False");
    Peer cleo = Peer::SignedIn(m_server);
    // Scores below zero are allowed, and the match further down needs Cleo to start with one.
    EXPECT_EQ(submit(cleo, -7), "3 -7 True");

    // With room for two of the three, the top shows ranks 1 and 2, while "all" moves down until
    // Cleo is in it and shows 2 and 3.
    EXPECT_EQ(read(cleo, "all_top"), "1:20 2:10 ");
    EXPECT_EQ(read(cleo, "all"), "2:10 3:-7 ");
    EXPECT_EQ(read(cleo, "user"), "3:-7 ");
    EXPECT_EQ(read(cleo, "all_top_with_user", "user_scores"), "2:10 3:-7 ");

    // However often it is asked for, one match is open against the same player.
    const auto findOpponents = [&cleo]
    {
        // A space follows each id, so the length of the text tells how many matches there are.
        std::string ids;
        const JsonDictionary reply = cleo.Post("/match_making/v1/find_matches", R"({"lb_name": "weekly_points"})");
        for (const auto& match : *reply.Find<JsonList>("matches"))
            ids += match.As<JsonDictionary>()->Get<std::string>("match_id") + ' ';
        return ids;
    };
    const std::string open = findOpponents();
    // An id has 32 characters and a space behind it, so 66 means two matches, one against Ann and
    // one against Bob.
    EXPECT_EQ(open.size(), 66U);
    EXPECT_EQ(findOpponents(), open);

    // Points of a match come from the other player, who can't lose more than there are.
    const JsonDictionary found = cleo.Post(
        "/match_making/v1/find_match_with_users",
        Engine::Format(R"({{"lb_name": "weekly_points", "opponent_ids": "[{0}]"}})", m_ann.m_user));
    const std::string match =
        found.Find<JsonList>("matches")->front().As<JsonDictionary>()->Get<std::string>("match_id");
    const std::string won = Engine::Format(R"({{"match_id": "{0}", "result": 1}})", match);
    const std::string impossible = Engine::Format(R"({{"match_id": "{0}", "result": 2}})", match);
    // Ann has 10 points to lose. The refused result leaves the match open, or the valid one below
    // couldn't be submitted.
    EXPECT_EQ(Peer::ErrorOf(cleo.Post("/match_making/v1/submit_result", impossible)), 80004);
    // Bob is no party to this match and gets a number other than that for an unknown match, and it
    // stays open for Cleo.
    EXPECT_EQ(Peer::ErrorOf(m_bob.Post("/match_making/v1/submit_result", won)), 80005);
    // Cleo goes from -7 to -7 + 10 = 3 and Ann from 10 to 0, so Cleo passes her and moves from
    // rank 3 to 2, behind Bob with 20.
    EXPECT_EQ(
        Text(cleo.Post("/match_making/v1/submit_result", won)),
        R"({"user_rank_before":3,"user_rank_after":2,"user_points_won":10,"opp_points_stolen":10})");
    // A match counts once. After its result it is as unknown as an id that was made up.
    EXPECT_EQ(Peer::ErrorOf(cleo.Post("/match_making/v1/submit_result", won)), 80001);
    EXPECT_EQ(read(cleo, "ranks"), "1:20 2:3 ");

    // The next match of the same two is another day's, however it is asked for.
    const std::string rest = findOpponents();
    // Only the match against Bob is left: 32 characters and a space.
    EXPECT_EQ(rest.size(), 33U);
    EXPECT_EQ(rest.find(match), std::string::npos);
    const auto findAnn = [&]
    {
        const JsonDictionary reply = cleo.Post(
            "/match_making/v1/find_match_with_users",
            Engine::Format(R"({{"lb_name": "weekly_points", "opponent_ids": "[{0}]"}})", m_ann.m_user));
        return reply.Find<JsonList>("matches")->size();
    };
    // Asking for Ann by number is no way round the wait either. The list is there but empty, which
    // is not an error.
    EXPECT_EQ(findAnn(), 0U);
    m_clock.Advance(Day);
    m_server.Tidy();
    EXPECT_EQ(findAnn(), 1U);

    // Seven days reach into another week whatever day it is, so the board starts empty. Cleo's
    // session is still good after eight days in all.
    m_clock.Advance(7 * Day);
    EXPECT_EQ(read(cleo, "all_top"), "");
}

// A place in an event earns a reward once the event is over, it can be collected once, and players
// without a score get none.
TEST_F(BackendTest, RewardsPlacesOfAnEndedEvent)
{
    // The event must be open at the time the clock starts with. The reply isn't looked at, but
    // Ann's claim below would fail without this score.
    m_ann.Post("/event/v1/submit_score", R"({"event_id": 1, "score": 5})");
    // Asks which reward the place has earned and then tries to collect it. Without one it sends an
    // empty guid, which gives 30010, so a result of 0 means that both steps worked.
    const auto claim = [](Peer& peer)
    {
        const JsonDictionary reply = peer.Post("/event/v1/get_ranked_reward", R"({"event_id": 1})");
        const auto* reward = reply.Find<JsonDictionary>("reward");
        return Peer::ErrorOf(peer.Post(
            "/reward/award", Engine::Format(R"({{"guid": "{0}"}})", reward ? reward->Get<std::string>("guid") : "")));
    };
    EXPECT_EQ(claim(m_ann), 30010);
    // Ten years put the end of the event well behind, but also end the sessions, so both players
    // sign in again before they ask.
    m_clock.Advance(10 * 365 * Day);
    m_ann.SignIn();
    EXPECT_EQ(Peer::ErrorOf(m_ann.Post("/event/v1/submit_score", R"({"event_id": 1, "score": 9})")), 130001);
    EXPECT_EQ(claim(m_ann), 0);
    // The reward is still named in the reply, and collecting it fails with 30011. Had it
    // disappeared, this would be 30010.
    EXPECT_EQ(claim(m_ann), 30011);
    m_bob.SignIn();
    EXPECT_EQ(claim(m_bob), 30010);
}

// A list with one id many times must cost no more than the id once, and a list that is too long is
// refused as a whole.
TEST_F(BackendTest, AnswersEachIdOfAListOnce)
{
    // The state, the score and the match give each path one thing to find, so an answer of one
    // entry is a real find and not an empty list.
    m_ann.Post("/public/user/state/update", R"({"state": "hi"})");
    m_ann.Post("/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": 1})");
    const JsonDictionary found = m_bob.Post("/match_making/v1/find_matches", R"({"lb_name": "weekly_points"})");
    const std::string match =
        found.Find<JsonList>("matches")->front().As<JsonDictionary>()->Get<std::string>("match_id");

    struct Case
    {
        std::string m_path;
        // The outer braces are missing because Format would take them for a place; they are added
        // when the request is sent.
        std::string m_arguments; // With a place for the list.
        std::string m_element;
        std::string m_reply;
    };
    // Ids of matches are text and bring their own quotes, while the others are numbers. For
    // opponents the list itself is inside a text, which works here only because numbers need no
    // quotes.
    const Case cases[] = {
        {"/public/user/state/get", R"("users": [{0}])", std::to_string(m_ann.m_user), "states"},
        {"/event/v1/ids/get", R"("ids": [{0}])", "1", "events"},
        {"/match_making/v1/refresh_matches", R"("match_ids": [{0}])", '"' + match + '"', "matches"},
        {"/match_making/v1/find_match_with_users", R"("lb_name": "weekly_points", "opponent_ids": "[{0}]")",
         std::to_string(m_ann.m_user), "matches"},
        {"/leaderboard/v2/score/get", R"("lb_name": "weekly_points", "lb_type": "ranks", "ranks": [{0}])", "1",
         "scores"}};
    for (const Case& each : cases)
    {
        // Repeats the element with commas between, so three times 1 becomes "1,1,1".
        const auto post = [&](int times)
        {
            std::string list = each.m_element;
            for (int i = 1; i < times; ++i)
                list += "," + each.m_element;
            return m_bob.Post(each.m_path, "{" + Engine::Format(each.m_arguments, list) + "}");
        };
        const JsonDictionary reply = post(20);
        // Stops the test if the member is missing, as the next line uses the pointer without a
        // check.
        ASSERT_TRUE(reply.Find<JsonList>(each.m_reply)) << each.m_path << Text(reply);
        EXPECT_EQ(reply.Find<JsonList>(each.m_reply)->size(), 1U) << each.m_path;
        // Refused although it names only one thing: the limit looks at the list as it came, before
        // repetitions are dropped. It lies somewhere between 20 and 10,000.
        EXPECT_EQ(Peer::ErrorOf(post(10'000)), 1000) << each.m_path;
    }
}

// Signed, but with anything in it.
TEST_F(BackendTest, NeverFailsWhateverItIsAsked)
{
    // Each run tries other requests. The trace prints the seed when something fails; set it here
    // to get the same sequence again.
    const std::uint32_t seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    for (int i = 0; i < 1500; ++i)
    {
        const Tools::RandomCall call = Tools::RandomCall::Make(random);
        const JsonDictionary reply = m_ann.Post(call.m_path, call.m_arguments);
        // Being refused is normal for such requests, so any number but 1001 will do.
        ASSERT_NE(Peer::ErrorOf(reply), 1001) << call.m_path << ' ' << call.m_arguments;
    }
    // Ann made all the calls. Bob shows that the server still works for others afterwards.
    EXPECT_EQ(Peer::ErrorOf(m_bob.Post("/inbox/v1.2/get")), 0);
}

namespace
{

// Has no server, as the tests start their own with different settings, some of them several times
// on the same folder.
class OperatorTest : public testing::Test
{
protected:
    // Servers and databases are local to the test body and closed by now. A test that never made
    // the folder is fine too, as remove_all takes a missing path for nothing to do.
    ~OperatorTest() override { std::filesystem::remove_all(m_folder); }

    // The process number keeps test runs side by side out of each other's files. Tests of one
    // process share the name, which is why each has to remove the folder.
    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("operator" + std::to_string(getpid()));
    Engine::VirtualClockSource m_clock{
        Engine::DateTime::FromParts({2026, 6, 1, 12, 0, 0, 0}, Engine::DateTime::Kind::Utc)};
};

// Signs in with a token alone, from a peer that knows nothing else. The reply comes as text
// because callers look for either a user's number or an error number in it.
std::string LogIn(Server& server, const std::string& token)
{
    return Text(Peer(server).Post(
        "/user/login/login",
        JSON::Serialise(JsonDictionary{{"login", JsonDictionary{{"type", "guid"}, {"token", token}}}})));
}

} // namespace

// The folder keeps login.key while the database is first replaced by an old copy and then lost
// altogether. Players must still get their own numbers back by their tokens, newcomers mustn't get
// a number that was given before, and made-up tokens must stay worthless.
TEST_F(OperatorTest, LosesTheDatabaseButNobodysAccount)
{
    const ServerSettings settings{.m_folder = m_folder, .m_address = "http://back-end.test"};
    const std::filesystem::path file = m_folder / "backend.sqlite";
    const std::filesystem::path copy = m_folder / "copy";
    // Holds each number ever given out, also those the database has forgotten since. That is how a
    // number given twice is noticed.
    std::set<std::int64_t> numbers;
    std::map<std::string, std::int64_t> users; // By their tokens.
    // Signs up a new player and writes down number and token, so that later rounds can ask for the
    // same account.
    const auto join = [&](Server& server)
    {
        const Peer peer = Peer::SignedIn(server);
        EXPECT_TRUE(numbers.insert(peer.m_user).second) << peer.m_user << " comes again";
        users.emplace(peer.m_token, peer.m_user);
        return peer;
    };

    std::string key;
    {
        Server server(settings, m_clock);
        join(server);
        // Read only now, because the server writes the key when it first starts in this folder.
        std::ifstream(m_folder / "login.key") >> key;
        // One who joined before tokens had seeds.
        const std::string old = Core::Cryptography::ToHex(Core::Cryptography::HmacSha256(key, "1001"));
        Database database(file);
        // SQLite writes a complete copy here even while the server has the database open. It is
        // made before Bob joins, so putting it back loses him but not the first player.
        database.Execute("VACUUM INTO ?", copy.string());
        Peer bob = join(server);
        // The old token was computed from this number beforehand, so Bob has to be the second to
        // join.
        EXPECT_EQ(bob.m_user, 1001);
        // Turns Bob's login into one of the older kind, with no seed and only the digest of his
        // token. The token he was given no longer counts, so the map and the peer get the old one
        // too.
        database.Execute("UPDATE logins SET seed = NULL, digest = ? WHERE user = 1001", Digest("guid " + old));
        users.erase(bob.m_token);
        users.emplace(old, 1001);
        bob.m_token = old;
        bob.SignIn();
        const JsonDictionary attached = bob.Post("/user/v1/attach", R"({"type": "google", "payload": {"token": "g"}})");
        // Linking another provider must hand him back the token he already has.
        EXPECT_NE(Text(attached).find(old), std::string::npos);
    }
    // To be called only while no server runs. SQLite's -wal and -shm files go along with the main
    // file, since a log left over from the lost database doesn't belong to the copy.
    const auto lose = [&](bool hasCopy)
    {
        for (const char* end : {"", "-wal", "-shm"})
            std::filesystem::remove(file.string() + end);
        if (hasCopy)
            std::filesystem::copy_file(copy, file);
    };
    // The second round loses everything, including the players who joined in the first, who are in
    // the map by then.
    for (const bool hasCopy : {true, false})
    {
        lose(hasCopy);
        Server server(settings, m_clock);
        // Two newcomers join before any of the old players is back. The database knows nothing of
        // the missing numbers at this point, and still mustn't give them out again.
        Peer eve = join(server);
        join(server);
        // Each signs in twice: the first time may have to restore the account, the second has to
        // find the same one. The comma in the pattern ends the number, so 100 wouldn't pass for
        // 1000.
        for (const auto& [token, user] : users)
            for (int i = 0; i < 2; ++i)
                EXPECT_NE(LogIn(server, token).find(Engine::Format(R"("user":{{"id":{0},)", user)), std::string::npos);

        // Nothing else is a token: neither one that was changed, nor what else the server signs.
        const JsonDictionary signedOffer =
            eve.Post("/subscription/v1/sign", R"({"product": "coins1", "offer": "default", "bundle_id": "5000.a"})");
        // Rebuilds the text the offer's signature stands for, line by line. With that signature
        // behind a dot it is tried as a token below, since a signature for a purchase mustn't open
        // an account.
        const std::string seed = Engine::Format(
            "5000.a\ncoins1\ndefault\n{0}\n{1}\n{2}", eve.m_user, signedOffer.Get<std::string>("nonce"),
            signedOffer.Get<std::int64_t>("timestamp"));
        // Swaps the first character for another digit, so the token keeps its length and form but
        // names something else.
        std::string changed = eve.m_token;
        changed[0] = changed[0] == '1' ? '2' : '1';
        // The strings of 64 characters are as long as the older tokens, which are SHA-256 digests
        // in hex, and "1000." is a real user's number with no signature.
        for (const std::string& forged :
             {changed, eve.m_token.substr(0, eve.m_token.size() - 1),
              seed + '.' + signedOffer.Get<std::string>("signature"), std::string(64, 'a'), std::string(64, '0'),
              std::string(64, 'f'), std::string("1000."), std::string(".")})
            EXPECT_NE(LogIn(server, forged).find("50001"), std::string::npos) << forged;
    }
}

// Faults in settings or content must stop the server as it starts, while leftovers of an editor
// must not.
TEST_F(OperatorTest, HearsOfFaultsBeforePlayersDo)
{
    // A copy, because the test damages it. The source is a relative path, so the tests have to run
    // from the directory that contains it.
    const std::filesystem::path content = m_folder / "content";
    // The copy below makes the last directory of its target but not those above it.
    std::filesystem::create_directories(m_folder);
    std::filesystem::copy("content", content, std::filesystem::copy_options::recursive);
    // Neither could be read as content: one is broken JSON, the other a link to nowhere. The
    // server below has to start in spite of them.
    for (const char* folder : {"Resources/Balancing", "Backend/RemoteConfig"})
    {
        std::ofstream(content / folder / "Level.json.bak") << "[";
        std::filesystem::create_symlink("nowhere", content / folder / ".#Level.json"); // An editor's lock.
    }
    Server server({.m_content = content, .m_redirect = "http://other.test/"}, m_clock);
    // The address comes back without its slash at the end, and to a peer that hasn't signed in.
    EXPECT_EQ(Text(Peer(server).Post("/handshake")), R"({"address":"http://other.test"})");
    EXPECT_THROW(Server({.m_content = content, .m_leastVersion = "v2.0"}, m_clock), std::invalid_argument);

    constexpr std::string_view Message =
        R"({"guid": "a", "type": 1, "starts": "2026-01-01T00:00:00Z", "expires": "2026-01-02T00:00:00Z", "data": {}})";
    // Two messages share a guid. The stream is a temporary and closes at the end of this
    // statement, so the file is complete before the server reads it.
    std::ofstream(content / "Backend/Inbox.json") << '[' << Message << ", " << Message << ']';
    EXPECT_THROW(Server({.m_content = content}, m_clock), std::runtime_error);
}

// Somebody may still pay for it, or restore it on a new phone.
TEST_F(OperatorTest, TidiesTheStoreButForgetsNothingThatWasSold)
{
    // Writes one entry of the catalogue; the ways to buy it are passed as finished JSON.
    const auto product = [](const char* identifier, const char* ways)
    {
        return Engine::Format(
            R"({{"identifier": "{0}", "category": "", "description": "", "consumable": true,)"
            R"( "defaultPurchasing": "default", "purchaseInformation": [{1}]}})",
            identifier, ways);
    };
    const std::string before =
        product("coins", R"({"name": "default", "GooglePlay": "a"}, {"name": "sale", "GooglePlay": "a.sale"})") + ", " +
        product("balls", R"({"name": "default", "GooglePlay": "b"}, {"name": "sale", "GooglePlay": "b.sale"})");
    // Compared with the first catalogue, balls are gone, coins lost their sale and their default
    // identifier is a2 instead of a.
    const std::string after = product("coins", R"({"name": "default", "GooglePlay": "a2"})");
    std::filesystem::create_directories(m_folder);
    std::filesystem::copy("content", m_folder / "content", std::filesystem::copy_options::recursive);
    // Each round restarts the server with the same data folder and another catalogue. The second
    // "after" shows that old products outlast a start at which the previous catalogue lacked them
    // too, and the last round that they can come back.
    for (const std::string& products : {before, after, after, before})
    {
        std::ofstream(m_folder / "content/Resources/Store/ProductCatalogue.json")
            << R"({"catalogue": {"products": [)" << products << "]}}";
        // The data folder lies beside the content, so rewriting the catalogue doesn't touch what
        // the server remembers.
        Server server(
            {.m_folder = m_folder / "data", .m_content = m_folder / "content", .m_address = "http://back-end.test"},
            m_clock);
        const JsonDictionary reply = Peer(server).Post("/remote_app_config/v2/get");
        // Reads the catalogue as a freshly installed game would, with nothing remembered from
        // earlier rounds. Its context stays the current one until the round ends.
        Engine::Application newPhone;
        const Engine::Context::Scope current(newPhone.GetContext());
        const Engine::ConsoleCapture console;
        Store::ProductCatalogue catalogue;
        // The catalogue is text within the resource, so it has to be parsed a second time.
        for (const Engine::JsonValue& resource : reply.Get<JsonList>("resources"))
            if (AsObject(resource).Get<std::string>("resource_name") == "ProductCatalogue")
                catalogue.Load(
                    JSON::Parse(AsObject(resource).Get<JsonDictionary>("key_values").Get<std::string>("catalogue"))
                        .As<JsonDictionary>());

        // Two in every round, although the "after" file lists only coins.
        ASSERT_EQ(catalogue.Products().size(), 2U);
        const Store::StoreProduct* coins = catalogue.FindProduct("coins");
        const Store::StoreProduct* balls = catalogue.FindProduct("balls");
        // The identifiers of the first catalogue must lead to their products in all rounds, also
        // a, which a2 has replaced, and the two sales.
        for (const auto& [name, sold] : {std::pair("a", coins), {"a.sale", coins}, {"b", balls}, {"b.sale", balls}})
            EXPECT_EQ(catalogue.GetProductFromPurchaseProductIdentifier(name), sold) << name;
        // New purchases use the identifier of the present catalogue; the old one is only still
        // recognised.
        EXPECT_EQ(coins->PurchaseInformation()->m_googlePlay, products == before ? "a" : "a2");
        // Balls that are no longer listed stay known but are switched off, and are on again once
        // the catalogue has them back.
        EXPECT_EQ(balls->Enabled(), products == before);
    }
}

TEST_F(OperatorTest, ChoosesStaffAndBans)
{
    {
        // Server and database close at the end of this block, before the permissions of their
        // files are checked.
        Server server({.m_folder = m_folder}, m_clock);
        // The first server still runs on the folder, and two at once aren't allowed.
        EXPECT_THROW(Server({.m_folder = m_folder}, m_clock), std::runtime_error);
        Peer ann = Peer::SignedIn(server);
        Peer bob = Peer::SignedIn(server);
        Database database(m_folder / "backend.sqlite");
        // An operator sets this directly in the database. It holds from the next request on, with
        // no restart or new sign-in: 1 lets Ann create rewards, which other players are refused,
        // and -1 shuts Bob out.
        database.Execute("UPDATE users SET standing = 1 WHERE id = ?", ann.m_user);
        database.Execute("UPDATE users SET standing = -1 WHERE id = ?", bob.m_user);

        const std::string reward =
            Engine::Format(R"({{"reward": {{"user": {0}, "amount": 5, "item": 3, "data": {{"a": 1}}}}}})", ann.m_user);
        const std::string guid = ann.Post("/reward/create", reward).Get<std::string>("guid");
        // The data went in as an object and come out as text holding JSON, hence the escaped
        // quotes.
        EXPECT_EQ(
            Text(ann.Post("/reward/award", Engine::Format(R"({{"guid": "{0}"}})", guid))),
            Engine::Format(R"({{"guid":"{0}","items":[{{"type":3,"amount":5,"data":"{{\"a\":1}}"}}]}})", guid));
        // The ban reaches the session Bob already has as well as a new login with a valid token.
        EXPECT_EQ(Peer::ErrorOf(bob.Post("/user/state/load")), 5005);
        EXPECT_EQ(
            Peer::ErrorOf(bob.Post(
                "/user/login/login",
                Engine::Format(R"({{"login": {{"type": "guid", "token": "{0}"}}}})", bob.m_token))),
            5005);
    }

    // Nobody else on the machine may read what is kept.
    for (const auto& file : std::filesystem::directory_iterator(m_folder))
        EXPECT_EQ(int(file.status().permissions()), 0600) << file.path();
}

// Fills the table for one player up to the limit and expects a new match to push out the one that
// ends first.
TEST_F(OperatorTest, FindsOpponentsHoweverManyMatchesAreOpen)
{
    Server server({.m_folder = m_folder}, m_clock);
    Peer ann = Peer::SignedIn(server);
    Peer::SignedIn(server).Post("/leaderboard/v2/score/submit", R"({"lb_name": "weekly_points", "score": 1})");
    Database database(m_folder / "backend.sqlite");
    // Makes rows numbered from 1 in a single statement; the recursion has no end of its own and
    // stops at the LIMIT. The negative opponents are no real players, so none of these is a match
    // against the one who just scored, and valid_until equals the row's number so that their order
    // is known.
    database.Execute(
        "INSERT INTO matches (id, user, opponent, board, partition, valid_until) WITH RECURSIVE numbers(number) AS "
        "(VALUES (1) UNION ALL SELECT number + 1 FROM numbers) "
        "SELECT number, ?, -number, 'weekly_points', 0, number FROM numbers LIMIT ?",
        ann.m_user, Limits::Matches);
    const JsonDictionary found = ann.Post("/match_making/v1/find_matches", R"({"lb_name": "weekly_points"})");
    EXPECT_EQ(found.Find<JsonList>("matches")->size(), 1U);
    EXPECT_EQ(database.Find<std::int64_t>("SELECT count(*) FROM matches"), Limits::Matches);
    // The total is unchanged and the smallest is now 2, so just the row with 1 made way.
    EXPECT_EQ(database.Find<std::int64_t>("SELECT min(valid_until) FROM matches"), 2);
}

// Fills Ann's inbox with messages from players and shows that staff still get through, that
// reading frees no space and that time does.
TEST_F(OperatorTest, SendsGiftsIntoFullInboxes)
{
    Server server({.m_folder = m_folder}, m_clock);
    Peer ann = Peer::SignedIn(server);
    Peer staff = Peer::SignedIn(server);
    Database(m_folder / "backend.sqlite").Execute("UPDATE users SET standing = 1 WHERE id = ?", staff.m_user);
    // Gives the error number, 0 if it was sent. A message of 0 minutes is over at once.
    const auto send = [&ann](Peer& sender, int type, int minutes)
    {
        return Peer::ErrorOf(sender.Post(
            "/inbox/v1.1/send_message/user",
            Engine::Format(
                R"({{"content": {{}}, "type": {0}, "user_id": {1}, "expiry_mins": {2}}})", type, ann.m_user, minutes)));
    };

    // Each player has some space in it, which messages that are over don't take. Those that were read do.
    const std::size_t gameMessages = ann.Post("/inbox/get").Find<JsonList>("messages")->size();
    // The limit for one sender and the limit for the whole inbox give this same number.
    constexpr int Full = 110003;
    Peer sender = Peer::SignedIn(server);
    // If messages that are over took space, they would use up some of this sender's share and the
    // count below would fall short.
    for (int i = 0; i < 200; ++i)
        ASSERT_EQ(send(sender, 7, 0), 0);
    int sent = 0;
    while (send(sender, 7, 60) == 0)
        ++sent;
    EXPECT_EQ(sent, Limits::MessagesFromOne);
    // Starts at 1 because the first sender has already used a share. The exact total checked below
    // needs Limits::Messages to be a multiple of Limits::MessagesFromOne.
    for (std::int64_t i = 1; i < Limits::Messages / Limits::MessagesFromOne; ++i)
    {
        Peer another = Peer::SignedIn(server);
        for (int j = 0; j < sent; ++j)
            ASSERT_EQ(send(another, 7, 60), 0);
    }
    const JsonDictionary inbox = ann.Post("/inbox/v1.2/get");
    const std::string first = Engine::Format(
        R"({{"id": {0}}})", inbox.Find<JsonList>("user")->front().As<JsonDictionary>()->Get<std::int64_t>("id"));
    constexpr int NoSuchMessage = 110002;
    EXPECT_EQ(Peer::ErrorOf(sender.Post("/inbox/v1.1/set_read/user", first)), NoSuchMessage); // It is another's.
    EXPECT_EQ(Peer::ErrorOf(ann.Post("/inbox/v1.1/set_read/user", first)), 0);
    Peer last = Peer::SignedIn(server);
    // This sender has sent nothing yet, so it is the inbox that is full, although one message in
    // it was read.
    EXPECT_EQ(send(last, 7, 60), Full);
    EXPECT_EQ(send(staff, 1, 60), 0);
    // All the players' messages, the one from staff and those from the game that were there at the
    // start.
    EXPECT_EQ(ann.Post("/inbox/get").Find<JsonList>("messages")->size(), Limits::Messages + 1 + gameMessages);
    // The messages last 60 minutes, so two hours end them all.
    m_clock.Advance(std::chrono::hours(2));
    EXPECT_EQ(send(last, 7, 60), 0);

    // To all players there are, if need be.
    const std::string gift = Engine::Format(
        R"({{"content": {{"text": "{0}"}}, "type": 1, "user_id": {1}, "expiry_mins": 60}})",
        std::string(Limits::Gift - 100, 'a'), ann.m_user);
    // Together the gifts come to at least twice what one user may store at once, and still none
    // may be refused.
    for (std::size_t size = 0; size < 2 * std::size_t(Limits::SpaceOfUser.m_burst); size += gift.size())
        ASSERT_EQ(Peer::ErrorOf(staff.Post("/inbox/v1.1/send_message/user", gift)), 0);
}

// Follows nonces and sessions through the tables while the clock moves. Tidy works in portions and
// returns whether there is more to do, so calling it until it says no finishes the job.
TEST_F(OperatorTest, KeepsNothingThatIsOver)
{
    Server server({.m_folder = m_folder}, m_clock);
    Database database(m_folder / "backend.sqlite");
    const auto count = [&database](const std::string& table)
    { return *database.Find<int>("SELECT count(*) FROM " + table); };

    // The user's oldest sessions end when there are many, and what was remembered of them goes in portions.
    Peer ann = Peer::SignedIn(server);
    // Built once and sent several times, so that the repeats have the same nonce and signature.
    const SignedRequest request(server.Deployment(), R"({"score": 1, "lb_name": "weekly_points"})", ann.m_session);
    const std::string path = "/leaderboard/v2/score/submit";
    EXPECT_EQ(Peer::ErrorOf(ann.Send(path, request)), 0);
    EXPECT_EQ(Peer::ErrorOf(ann.Send(path, request)), 1000);
    for (int i = 0; i < 1000; ++i)
        ann.Post("/user/state/load");
    EXPECT_FALSE(server.Tidy());
    m_clock.Advance(std::chrono::hours(1));
    EXPECT_FALSE(server.Tidy());
    // One for the score and 1000 for the loads; the refused repeat added none. They must stay as
    // long as the session does, or a request could be sent again.
    EXPECT_EQ(count("session_nonces"), 1001);
    // A copy with the same token. It opens new sessions while ann keeps the first one, which is a
    // second older than they are.
    Peer device = ann;
    m_clock.Advance(std::chrono::seconds(1));
    for (int i = 0; i < 10; ++i)
    {
        device.m_session.clear(); // As after a start of the game.
        device.SignIn();
    }
    EXPECT_EQ(Peer::ErrorOf(ann.Send(path, request)), 1100);
    EXPECT_TRUE(server.Tidy());
    // One call removes fewer than 501 of the 1001, so a long clean-up doesn't hold up the server
    // in one go.
    EXPECT_GT(count("session_nonces"), 500);
    while (server.Tidy())
        ;
    EXPECT_EQ(count("session_nonces"), 0);

    // A clock that is wrong for a while takes nothing away.
    const Engine::DateTime now = m_clock.UtcNow();
    // The clock jumps a year ahead for twenty minutes and then back. By the wrong time the ten
    // sessions have long run out, and they must still be there afterwards.
    for (const Engine::DateTime time : {now.AddTicks(365 * 24 * 60 * 60 * Engine::DateTime::TicksPerSecond), now})
    {
        m_clock.SetUtcNow(time);
        for (int i = 0; i < 4; ++i)
        {
            EXPECT_FALSE(server.Tidy());
            m_clock.Advance(std::chrono::minutes(5));
        }
    }
    EXPECT_EQ(count("sessions"), 10);

    m_clock.Advance(31 * Day);
    while (server.Tidy())
        ;
    EXPECT_EQ(count("sessions"), 10);
    m_clock.Advance(3 * Day);
    while (server.Tidy())
        ;
    for (const char* table : {"nonces", "sessions", "ended_sessions", "ranked_scores"})
        EXPECT_EQ(count(table), 0) << table;
}

// Saves as many states as one origin may and checks that only this origin feels the limit.
TEST_F(BackendTest, KeepsOnlySoMuchForOnePlace)
{
    // The peer belongs to "near" from here on, and each state is a little over 200,000 characters.
    const auto save = [](Peer& peer, char letter)
    {
        peer.m_origin = "near";
        return Peer::ErrorOf(peer.Post(
            "/user/state/resolve",
            R"({"state": {"version": "", "data": {"text": ")" + std::string(200'000, letter) + "\"}}}"));
    };
    EXPECT_EQ(save(m_ann, 'a'), 0);
    int kept = 1;
    // A new player each time, so that it is the limit of the place that is met and not that of one
    // user. The save that fails is counted too, and the tolerance of 1,000,000, or five saves,
    // covers it.
    for (int error = 0; kept < 1000 && error == 0; ++kept)
    {
        Peer peer = Peer::SignedIn(m_server);
        error = save(peer, 'a');
    }
    EXPECT_NEAR(kept * 200'000, Limits::SpaceOfOrigin.m_burst, 1'000'000);

    // What is there already can change, and nobody elsewhere notices.
    EXPECT_EQ(save(m_ann, 'b'), 0);
    Peer other = Peer::SignedIn(m_server);
    EXPECT_NE(save(other, 'a'), 0);
    other.m_origin = "far";
    EXPECT_EQ(Peer::ErrorOf(other.Post("/user/state/resolve", R"({"state": {"version": "", "data": {"a": 1}}})")), 0);
    // An hour gives back room for at least one more state.
    m_clock.Advance(std::chrono::hours(1));
    EXPECT_EQ(save(other, 'a'), 0);
}

// Gives the server a made-up disk and changes how much is free on it. States are the first to be
// refused, purchases only when there is still less.
TEST_F(OperatorTest, KeepsTheLastOfTheDiskForSignInsAndPurchases)
{
    // Captured by reference, so each change of it is what the server measures next.
    std::uintmax_t free = 50'000'000'000;
    const auto measure = [&free] { return std::filesystem::space_info{100'000'000'000, free, free}; };
    Server server({.m_measureDisk = measure}, m_clock);
    const auto save = [](Peer& peer, int text)
    {
        return Peer::ErrorOf(peer.Post(
            "/user/state/update",
            R"({"state": {"version": "", "data": {"text": ")" + std::string(200'000, char('a' + text)) + "\"}}}"));
    };
    // The nonce makes each receipt a different one, as a purchase that was closed already would be
    // refused for that reason.
    const auto buy = [](Peer& peer)
    {
        return Peer::ErrorOf(peer.Post(
            "/receipt/v2/product/close",
            R"({"receipt": ")" + SignedRequest::MakeNonce() + std::string(3000, 'r') + "\"}"));
    };

    struct Case
    {
        std::uintmax_t m_free; // In megabytes.
        bool m_maySave;
        bool m_mayBuy;
    };
    // The order counts. Saving stops at 3,900, is still off at 4,100 and comes back at 5,100;
    // purchases stop at 1,900, are still off at 2,100 and come back at 2,600. The gap keeps the
    // server from switching to and fro around one value.
    const Case cases[] = {{3'900, false, true},  {4'100, false, true}, {1'900, false, false},
                          {2'100, false, false}, {2'600, false, true}, {5'100, true, true}};
    Peer ann = Peer::SignedIn(server);
    int text = 0;
    EXPECT_EQ(save(ann, text), 0);
    testing::internal::CaptureStderr();
    for (const auto& [megabytes, maySave, mayBuy] : cases)
    {
        SCOPED_TRACE(megabytes);
        free = megabytes * 1'000'000;
        m_clock.Advance(std::chrono::seconds(10));
        std::vector<Peer> players;
        // Their receipts come to over 600,000 characters, enough to use up pages that are free
        // within the database. A few may still succeed, so refusal means that not all do.
        for (int i = 0; i < 200; ++i)
            players.push_back(Peer::SignedIn(server));
        // What is free within the database goes first.
        EXPECT_EQ(
            std::ranges::all_of(players | std::views::take(5), [&](Peer& peer) { return save(peer, 0) == 0; }),
            maySave);
        EXPECT_EQ(std::ranges::all_of(players, [&](Peer& peer) { return buy(peer) == 0; }), mayBuy);
        if (mayBuy)
        {
            EXPECT_EQ(save(ann, ++text), 0); // It is no longer than before.
        }
    }
    const std::string log = testing::internal::GetCapturedStderr();
    // One line for each change, at 3,900, 1,900, 2,600 and 5,100, and none where things stay as
    // they were.
    EXPECT_EQ(std::ranges::count(log, '\n'), 4) << log;
    EXPECT_TRUE(log.starts_with("Only 3900 MB of the disk are free")) << log;
}

// Neighbours use up the space of one origin, and players who signed up earlier must still be able
// to sign in and buy from there.
TEST_F(OperatorTest, LetsPlayersInWhoseNeighboursTookAllSpace)
{
    Server server({.m_folder = m_folder}, m_clock);
    std::vector<Peer> players;
    for (int i = 0; i < 50; ++i)
        players.push_back(Peer::SignedIn(server));
    const auto fill = [](Peer& peer)
    {
        peer.m_origin = "near";
        return Peer::ErrorOf(peer.Post(
            "/user/state/update",
            R"({"state": {"version": "", "data": {"text": ")" + std::string(200'000, 'a') + "\"}}}"));
    };
    // Ends because the clock stands still, so none of the space comes back while new neighbours
    // keep filling it.
    for (int error = 0; error == 0;)
    {
        Peer neighbour = Peer::SignedIn(server);
        error = fill(neighbour);
    }

    int saved = 0;
    for (Peer& player : players)
    {
        player.m_origin = "near";
        // Without its session the peer has to open a new one each time, which needs to be stored
        // as well.
        for (int i = 0; i < 5; ++i)
        {
            player.m_session.clear();
            player.SignIn();
        }
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(
                Peer::ErrorOf(player.Post(
                    "/receipt/v2/product/close",
                    R"({"receipt": ")" + SignedRequest::MakeNonce() + std::string(2000, 'r') + "\"}")),
                0);
        // The space really is used up for large things, so the purchases above went through in
        // spite of that.
        EXPECT_NE(fill(player), 0);
        saved += Peer::ErrorOf(player.Post("/user/state/update", R"({"state": {"version": "", "data": {}}})")) == 0;
    }
    EXPECT_GE(saved, 45); // Few things of a player need more than a page of the database.

    // Nor do tokens that somebody makes up there leave anything behind.
    Database database(m_folder / "backend.sqlite");
    // Measured after everything else, so that the 2,000 failed logins are the only thing that
    // could make the database grow.
    const std::int64_t size = database.Size();
    for (int i = 0; i < 2000; ++i)
        LogIn(server, SignedRequest::MakeNonce());
    EXPECT_EQ(database.Size(), size);
}
