#include "engine/device/Device.h"
#include "tests/game/online/support/OnlineGame.h"

#include <gmock/gmock.h>

using namespace Game;
using Realtime::ErrorCode;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

using Failures = std::deque<ErrorCode>;

struct RetryCase
{
    Failures m_failures;
    std::deque<bool> m_answers;
    bool m_succeeds;
    std::size_t m_requests;
    std::vector<bool> m_canRetry; // What the player was offered, each time they were asked.
    double m_seconds;
};

TEST(RealtimeRequest, RetriesByItselfAndThenAsksThePlayer)
{
    const auto timeout = [](std::size_t times) { return Failures(times, ErrorCode::Timeout); };
    const std::vector<RetryCase> cases = {
        {{}, {}, true, 1, {}, 0},
        {timeout(1), {}, true, 2, {}, 2},
        {timeout(5), {false}, false, 3, {true}, 4},
        {timeout(3), {true}, true, 4, {true}, 6},
        {timeout(4), {true, false}, false, 4, {true, true}, 6},
        {{ErrorCode::RoomFull}, {}, false, 1, {false}, 0},
        {{ErrorCode::Timeout, ErrorCode::RoomClosed}, {}, false, 2, {false}, 2},
    };
    for (const RetryCase& c : cases)
    {
        SCOPED_TRACE(&c - cases.data());
        LoneGame game;
        game.m_layer->m_isConnected = true;
        game.m_layer->m_failures = c.m_failures;
        game.m_answers = c.m_answers;
        const double start = game.Now();
        EXPECT_EQ(game.Await(game.m_realtime->JoinPublicRoom(GameMode::Endless)), c.m_succeeds);
        EXPECT_NEAR(game.Now() - start, c.m_seconds, 0.5);
        EXPECT_EQ(game.m_layer->m_requests.size(), c.m_requests);
        std::vector<bool> canRetry;
        for (const ConnectionIssue& issue : game.m_issues)
            canRetry.push_back(issue.m_canRetry);
        EXPECT_EQ(canRetry, c.m_canRetry);
    }
}

TEST(RealtimeRequest, WaitsForTheInternet)
{
    Engine::Device offline;
    offline.m_platform = Engine::Platform::Android;
    offline.m_isConnected = false;

    LoneGame game;
    Engine::Device::Current() = offline;
    game.m_answers = {true, false};
    EXPECT_FALSE(game.Await(game.m_realtime->ConnectToServer()));
    EXPECT_NEAR(game.Now(), 10, 0.5);
    EXPECT_THAT(game.m_layer->m_requests, IsEmpty());
    EXPECT_EQ(game.m_issues.size(), 2U);
    EXPECT_EQ(game.m_issues[0].m_error, ErrorCode::NoConnection);

    const Engine::Task<bool> request = game.m_realtime->ConnectToServer();
    game.Run(1);
    Engine::Device::Current().m_isConnected = true;
    EXPECT_TRUE(game.Await(request, 1));
    EXPECT_EQ(game.m_issues.size(), 2U);
}

TEST(RealtimeRequest, ConnectsOnceAndOnlyWhenNeeded)
{
    LoneGame game;
    game.m_isBackEndReady = false;
    game.LocalGame().m_localPlayer.SignOut();
    const Engine::Task<bool> first = game.m_realtime->ConnectToServer();
    const Engine::Task<bool> join = game.m_realtime->JoinPrivateRoom("USROOM", false, GameMode::Endless);
    game.Run(1);
    EXPECT_THAT(game.m_layer->TakeRequests(), IsEmpty());

    game.LocalGame().m_localPlayer.SignIn(PlayerId(123), "Bob");
    game.m_isBackEndReady = true;
    EXPECT_TRUE(game.Await(join));
    EXPECT_TRUE(first.Result());
    EXPECT_THAT(game.m_layer->TakeRequests(), ElementsAre("connect 123", "join USROOM"));
    EXPECT_EQ(game.m_realtime->CurrentRegion(), "US");

    game.m_layer->m_isConnected = false;
    game.m_layer->m_failures = {ErrorCode::UserBlocked};
    EXPECT_FALSE(game.Await(game.m_realtime->JoinPublicRoom(GameMode::BestOf)));
    EXPECT_THAT(game.m_layer->TakeRequests(), ElementsAre("connect 123"));
}

} // namespace
