#include "engine/diagnostics/Console.h"
#include "engine/json/JSON.h"
#include "engine/time/ClockSource.h"
#include "game/data/BalancingManager.h"
#include "game/followers/GameManager.h"
#include "game/followers/IMatchStage.h"
#include "game/followers/LeaderboardManager.h"
#include "game/followers/NoServices.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/BoostManager.h"
#include "game/player/CourseManager.h"
#include "game/profile/RIROSave.h"
#include "game/remoteconfig/RemoteConfigManager.h"
#include "game/rooms/RoomServiceRealtimeLayer.h"
#include "game/start/RiroGame.h"
#include "packages/localisation/LocalisationManager.h"
#include "services/backend/server/LocalServer.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/DelayedLink.h"

#include <map>
#include <random>
#include <set>

#include <gmock/gmock.h>

using namespace Game;
using Stage = GameManager::Stage;

namespace
{

// Counts on the scenes, and shows nothing.
struct TestStage : SceneStage
{
    Engine::Task<> LoadScene(std::string name) override
    {
        if (m_isBroken)
            throw std::runtime_error("no such scene");
        m_scenes.push_back("+" + name.substr(0, name.find('_')));
        co_return;
    }
    Engine::Task<> UnloadScene(std::string name) override
    {
        m_scenes.push_back("-" + name.substr(0, name.find('_')));
        co_return;
    }
    void ShowNode(const LevelOverrideData& /*level*/, SeasonConfig::Season season) override
    {
        m_seasons.push_back(season);
    }

    std::vector<std::string> m_scenes;
    std::vector<SeasonConfig::Season> m_seasons;
    bool m_isBroken = false;
};

struct LevelReports : NoMatchReports
{
    void LevelStart(const RIROLevelEventData& data) override { m_started.push_back(data.m_instanceUID); }
    void LevelEnd(const RIROLevelEndData& data) override { m_ended.push_back(data); }

    std::vector<std::string> m_started;
    std::vector<RIROLevelEndData> m_ended;
};

// A device whose player shoots by chance.
class Phone : private NoConnectionScreens
{
public:
    Phone(
        int userId, std::shared_ptr<Engine::VirtualClockSource> clock, Rooms::Connector connector,
        IMatchStage* matchStage = nullptr)
        : m_game(
              {.m_userId = PlayerId(userId),
               .m_alias = "Player " + std::to_string(userId),
               .m_clock = std::move(clock),
               .m_randomSeed = std::uint64_t(userId),
               .m_stage = matchStage,
               .m_connectionScreens = *this,
               .m_live = {.m_matchReports = m_reports}},
              std::move(connector))
    {
        m_game.Start();
        m_application.Do(
            [this]
            {
                m_console = std::make_unique<Engine::ConsoleCapture>();
                GameManager::Instance()->OnStageChanged().Add([this](Stage stage) { m_stages.push_back(stage); });
            });
    }
    ~Phone()
    {
        m_application.Do([this] { m_console.reset(); });
    }

    Engine::Task<bool> Join(GameMode mode) { return m_game.JoinRoom(mode); }
    const GameState& State() const { return m_game.State(); }

    // Towards the goal, more or less, as soon as the ball lies still.
    void Shoot()
    {
        const Ball* ball = m_simulation.LocalBall();
        if (State().m_phase != GamePhase::Toy || !ball || !ball->IsVisible() || ball->HasPendingHit() ||
            !ball->IsBallAtRest())
            return;
        const Engine::Vector3 way = m_simulation.GetMatch().CurrentLevel().m_goal - ball->Body().m_position;
        const float strength = float(30 + m_random() % 80);
        const auto miss = [this] { return float(m_random() % 100) / 100 - 0.5F; };
        const Engine::Vector3 direction = Engine::Normalised(Engine::Vector3{way.x, 0, way.z});
        m_simulation.QueueAction(
            {.m_type = PlayerInput::InputType::Hit,
             .m_velocity = strength * (direction + Engine::Vector3{miss(), 0, miss()})});
    }

    SeasonConfig& Seasons() { return m_game.Managers().m_seasons; }

    void LeaveMatch()
    {
        m_application.Do(
            []
            {
                ToyRoomController::Instance().SilentDisconnect();
                ToyRoomController::Instance().OnPop();
                ToyRoomController::Instance().OnPush();
            });
        m_goals.clear();
    }

    void ForgetMatch()
    {
        m_stages.clear();
        m_reports = {};
        m_goals.clear();
        m_level = 0;
    }

    // As after a lost connection: all that follows the match begins anew.
    void ComeBack()
    {
        m_application.Do([this] { m_simulation.OnSynchronised(); });
        m_goals.clear();
    }

    // As after a live change of the balancing data, which only this phone has got: a number gets further digits in
    // front.
    void ChangeBalancing(const std::string& setting, const std::string& digits)
    {
        const Engine::Task<bool> start = m_application.Do(
            [&]
            {
                BalancingData data;
                data.LoadBuiltIn();
                data.RemoveDataNotForVersion(ClientVersion::Current());
                std::string settings = Engine::JSON::Serialise(data.Settings().Serialize());
                const std::string name = '"' + setting + "\":";
                settings.insert(settings.find(name) + name.size(), digits);
                data.LoadSettings(Engine::JSON::Parse(settings));
                BalancingManager::Instance()->Use(std::move(data));
                return m_game.StartManagers();
            });
        while (!start.IsComplete())
            m_application.Step();
        EXPECT_TRUE(start.Result());
    }
    std::string RoomName()
    {
        return m_application.Do([] { return RealtimeManager::Instance()->Layer().GetRoom().RoomName(); });
    }

    // Nothing is paid for goals and results that may still change.
    void CheckPrizes()
    {
        const int gamesPlayed = RIROSave::TotalGamesPlayed.Get();
        const std::pair xp(RIROSave::GetPlayerLevel(), RIROSave::GetPlayerStars());
        const bool isGameRewarded = std::exchange(m_gamesPlayed, gamesPlayed) != gamesPlayed;
        if (std::exchange(m_xp, xp) == xp && !isGameRewarded)
            return;
        const SubFrame moment =
            isGameRewarded ? State().m_currentPhaseStartFrame : m_simulation.LocalBall()->m_frameBallSink;
        EXPECT_LT(
            m_simulation.GetMatch().Time().ToFrames(moment), m_simulation.Session()->OldestFrame()->m_frameNumber);
    }

    // By name. What is entered into the standings has to stay there.
    void CheckGoals()
    {
        if (std::exchange(m_level, State().m_totalCompletedLevels) != State().m_totalCompletedLevels)
            m_goals.clear();
        std::size_t count = 0;
        for (const LeaderboardEntry& entry : LeaderboardManager::Instance()->Entries())
            if (entry.DidFinish())
            {
                ++count;
                EXPECT_EQ(m_goals.try_emplace(entry.m_alias, entry.m_frameSunk).first->second, entry.m_frameSunk);
            }
        EXPECT_EQ(m_goals.size(), count);
        const Stage stage = GameManager::Instance()->CurrentStage();
        if (std::exchange(m_stage, stage) == stage && stage == Stage::LevelResults &&
            State().m_mode == GameMode::BestOf && !m_simulation.GetMatch().IsOver())
            EXPECT_TRUE(std::ranges::is_sorted(
                LeaderboardManager::Instance()->Entries(), LeaderboardManager::ByPreviousPoints));
    }

    int m_gamesPlayed = 0;
    std::pair<int, int> m_xp{1, 0}; // The level, and what was won since.
    std::vector<Stage> m_stages;
    std::vector<Realtime::ErrorCode> m_issues; // Of which the player was told.
    LevelReports m_reports;

private:
    Engine::Task<bool> ShowIssue(ConnectionIssue issue) override
    {
        m_issues.push_back(issue.m_error);
        co_return false;
    }

    RiroGame m_game;

public:
    RIROSimulation& m_simulation = m_game.Simulation();
    Engine::Application& m_application = m_game.Application();

private:
    std::mt19937 m_random;
    std::map<std::string, SubFrame> m_goals;
    int m_level = 0;
    Stage m_stage = Stage::Unknown;
    std::unique_ptr<Engine::ConsoleCapture> m_console;
};

class LocalGameTest : public testing::Test
{
protected:
    Phone& AddPhone(int userId, IMatchStage* matchStage = nullptr)
    {
        Rooms::Connector connector = Rooms::WithConditions(
            [this](const std::string&) { return m_server.Open(); }, m_conditions, *m_clock, unsigned(userId));
        return *m_phones.emplace_back(std::make_unique<Phone>(userId, m_clock, std::move(connector), matchStage));
    }

    // Nobody's first match of the day: they have played another one together, and left it.
    void StartMatch(GameMode mode)
    {
        BeginMatch(mode);
        ASSERT_TRUE(RunUntil([&] { return m_phones.back()->State().m_phase == GamePhase::Toy; }, 90));
        RunUntil([] { return false; }, 2);
        for (const auto& phone : m_phones)
            phone->LeaveMatch();
        RunUntil([] { return false; }, 4);
        for (const auto& phone : m_phones)
            phone->ForgetMatch();
        m_stage.m_scenes.clear();
        m_stage.m_seasons.clear();
        BeginMatch(mode);
    }

    void BeginMatch(GameMode mode)
    {
        for (const auto& phone : m_phones)
        {
            const Engine::Task<bool> joining = phone->Join(mode);
            ASSERT_TRUE(RunUntil([&] { return joining.IsComplete() && joining.Result(); }, 10));
        }
        ASSERT_TRUE(RunUntil([&] { return m_phones.back()->State().m_phase == GamePhase::Loading; }, 60));
    }

    // With the time that it takes until the last goals are final.
    bool PlayUntilResultsOf(int level)
    {
        const GameState& state = m_phones.back()->State();
        const bool hasEnded =
            RunUntil([&] { return state.m_totalCompletedLevels == level && state.m_phase == GamePhase::Results; }, 120);
        RunUntil([] { return false; }, 2);
        return hasEnded;
    }

    // Every phone has another frame rate.
    bool RunUntil(const std::function<bool()>& isDone, int seconds)
    {
        for (const int end = m_steps + 100 * seconds; m_steps < end && !isDone(); ++m_steps)
        {
            m_clock->Advance(std::chrono::milliseconds(10));
            m_server.Update();
            for (std::size_t i = 0; i < m_phones.size(); ++i)
                if (m_steps % int(i + 2) == 0)
                {
                    m_phones[i]->m_application.Do([&] { m_phones[i]->Shoot(); });
                    m_phones[i]->m_application.Step();
                    m_phones[i]->m_application.Do(
                        [&]
                        {
                            m_phones[i]->CheckGoals();
                            m_phones[i]->CheckPrizes();
                        });
                }
        }
        return isDone();
    }

    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LinkConditions m_conditions{
        .m_delay = std::chrono::milliseconds(60), .m_jitter = std::chrono::milliseconds(30)};
    Rooms::LocalServer m_server{*m_clock};
    TestStage m_stage;
    std::vector<std::unique_ptr<Phone>> m_phones;
    int m_steps = 0;
};

// By name: the sub-frame of the goal, the points for it, and those of the match.
using Standings = std::map<std::string, std::tuple<SubFrame, int, int>>;

Standings GetStandings(Phone& phone)
{
    return phone.m_application.Do(
        []
        {
            Standings standings;
            for (const LeaderboardEntry& entry : LeaderboardManager::Instance()->Entries())
                standings[entry.m_alias] = {entry.m_frameSunk, entry.m_pointsEarned, entry.m_currentPoints};
            return standings;
        });
}

// What analytics hear of each level, once and in time.
void CheckReport(const Phone& phone, const Standings& standings, int levels)
{
    ASSERT_EQ(phone.m_reports.m_started.size(), std::size_t(levels));
    ASSERT_EQ(phone.m_reports.m_ended.size(), std::size_t(levels));
    const RIROLevelEndData& report = phone.m_reports.m_ended.back();
    EXPECT_EQ(report.m_instanceUID, phone.m_reports.m_started.back());
    const SubFrame goal = std::get<0>(standings.at("Player 100"));
    EXPECT_EQ(report.m_holeFinished, !goal.IsNone());
    const auto isFaster = [goal](const auto& entry)
    { return !std::get<0>(entry.second).IsNone() && std::get<0>(entry.second) < goal; };
    EXPECT_EQ(report.m_rank, goal.IsNone() ? 0 : 1 + std::ranges::count_if(standings, isFaster));
    EXPECT_EQ(report.m_usersPlaying, 2);
    EXPECT_EQ(report.m_botsPlaying, 6);
}

int CountGoals(const Standings& standings)
{
    return int(std::ranges::count_if(standings, [](const auto& entry) { return !std::get<0>(entry.second).IsNone(); }));
}

// With that of the levels that it brought.
int GetTotalXP(Phone& phone)
{
    return phone.m_application.Do(
        []
        {
            const auto& levels = BalancingManager::Instance()->Get<PlayerLevelBalancingData>();
            int xp = RIROSave::GetPlayerStars();
            for (int level = 2; level <= RIROSave::GetPlayerLevel(); ++level)
                xp += levels.GetPlayerLevelData(level)->m_xpRequired;
            return xp;
        });
}

TEST_F(LocalGameTest, AMatchGoesThroughItsLevels)
{
    Phone& host = AddPhone(100, &m_stage);
    Phone& guest = AddPhone(101);
    guest.m_gamesPlayed = 5;
    guest.m_application.Do([] { RIROSave::TotalGamesPlayed.Set(5); });
    host.Seasons().CheatSetSeason(SeasonConfig::Season::Halloween);
    StartMatch(GameMode::BestOf);

    std::ptrdiff_t goals = 0;
    Standings standings;
    for (int level = 0; level < 5; ++level)
    {
        ASSERT_TRUE(PlayUntilResultsOf(level));
        host.Seasons().CheatSetSeason(SeasonConfig::Season::Thanksgiving); // The match stays as it is.
        standings = GetStandings(host);
        EXPECT_EQ(standings, GetStandings(guest));
        EXPECT_EQ(standings.size(), 8);
        EXPECT_GE(CountGoals(standings), 1);
        goals += CountGoals(standings);
        CheckReport(host, standings, level + 1);
    }
    EXPECT_GE(goals, 8); // Bots have better and worse levels.
    // The last results stay until somebody has seen enough.
    const auto isOver = [](Phone& phone)
    { return phone.m_application.Do([] { return !RealtimeManager::Instance()->Layer().IsConnected(); }); };
    EXPECT_TRUE(RunUntil([&] { return isOver(host) && isOver(guest); }, 400));

    host.m_application.Do(
        []
        {
            EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), 1);
            EXPECT_EQ(RIROSave::GetPlayerLevel(), 2); // Each of the first matches brings one.
        });
    const auto isAhead = [own = std::get<2>(standings.at("Player 101"))](const auto& entry)
    { return std::get<2>(entry.second) > own; };
    const int place = 1 + int(std::ranges::count_if(standings, isAhead));
    const auto getXP = [place]
    { return BalancingManager::Instance()->GetSettings<BestOfGameModeSettings>().GetXPEarned(place); };
    EXPECT_EQ(GetTotalXP(guest), guest.m_application.Do(getXP));
    EXPECT_GT(GetTotalXP(guest), 0);

    using enum Stage;
    std::vector<Stage> stages = {Unknown};
    for (int level = 0; level < 5; ++level)
        stages.insert(stages.end(), {WaitingForPlayers, Countdown, PlayerHittingBall, LevelResults, GameResults});
    std::erase(host.m_stages, Spectating); // Others may push the resting ball in.
    EXPECT_EQ(host.m_stages, stages);
    // A new environment comes after three levels, and some levels share a scene.
    std::erase_if(m_stage.m_scenes, [](const std::string& scene) { return scene.ends_with("LEVELS"); });
    EXPECT_THAT(m_stage.m_scenes, testing::ElementsAre("+ENV", "-ENV", "+ENV"));
    EXPECT_THAT(m_stage.m_seasons, testing::AllOf(testing::SizeIs(5), testing::Each(SeasonConfig::Season::Halloween)));
}

TEST_F(LocalGameTest, WhoIsLastGetsAChestForTheFirstMatchOnly)
{
    for (const auto& [mode, levels, chests] : {std::tuple(GameMode::NUF, 3, 1U), std::tuple(GameMode::BestOf, 5, 0U)})
    {
        m_phones.clear();
        Phone& phone = AddPhone(100 + levels);
        phone.ChangeBalancing("best_of_level_results_time", "0."); // They show while they may still change.
        StartMatch(mode);
        for (int level = 0; level < levels; ++level)
        {
            const GameState& state = phone.State();
            ASSERT_TRUE(
                RunUntil([&] { return state.m_totalCompletedLevels == level && state.m_phase == GamePhase::Toy; }, 60));
            for (PlayerState& bot : phone.m_simulation.GetMatch().State().m_players.Bots())
                bot.m_playerScore = 99;
            phone.m_simulation.QueueHostEvent({.m_type = HostEventInput::EventType::EndRound});
            ASSERT_TRUE(PlayUntilResultsOf(level));
        }
        EXPECT_TRUE(RunUntil([&] { return phone.m_gamesPlayed == 1; }, 10));
        EXPECT_EQ(phone.m_application.Do([] { return RIROSave::ChestInstances.Get().size(); }), chests);
    }
}

TEST_F(LocalGameTest, StandingsOutliveTheHost)
{
    AddPhone(100);
    Phone& guest = AddPhone(101);
    StartMatch(GameMode::BestOf);
    ASSERT_TRUE(PlayUntilResultsOf(0));
    Standings before = GetStandings(guest);
    ASSERT_TRUE(RunUntil([&] { return guest.State().m_phase == GamePhase::Toy; }, 60));
    m_phones.erase(m_phones.begin());
    ASSERT_TRUE(PlayUntilResultsOf(1));

    const Standings after = GetStandings(guest);
    EXPECT_GE(CountGoals(after), 1);
    for (const auto& [name, entry] : after)
        EXPECT_EQ(std::get<2>(entry), std::get<1>(entry) + std::get<2>(before[name])) << name;
}

TEST_F(LocalGameTest, GoalsThatNeverHappenedLeaveNoTrace)
{
    m_conditions.m_delay = std::chrono::milliseconds(180);
    Phone& host = AddPhone(100);
    Phone& guest = AddPhone(101);
    for (const auto& phone : m_phones)
        phone->ChangeBalancing("level_end_period_after_goal", "0.");
    StartMatch(GameMode::Endless);
    // The host's goal ends the level just before a bot's, which the guest has seen by the time it learns of that.
    std::size_t bot = 0;
    const auto isGoalNear = [&]
    {
        Match& match = host.m_simulation.GetMatch();
        const Engine::Vector3& goal = match.CurrentLevel().m_goal;
        const auto isClose = [&goal](const Ball& ball)
        { return ball.m_isBot && ball.IsVisible() && Engine::Distance(ball.Body().m_position, goal) < 2; };
        bot = std::size_t(std::ranges::find_if(match.Balls(), isClose) - match.Balls().begin());
        return match.State().m_phase == GamePhase::Toy && bot < match.Balls().size();
    };
    const auto hasGoal = [&] { return guest.m_simulation.GetMatch().Balls()[bot].HasSunkBall(); };
    bool wasUndone = false;
    for (int level = 0; level < 20 && !wasUndone; ++level)
    {
        ASSERT_TRUE(RunUntil(isGoalNear, 300));
        host.m_simulation.QueueAction({.m_type = PlayerInput::InputType::Goal});
        const bool wasSeen = RunUntil(hasGoal, 1);
        RunUntil([] { return false; }, 1);
        wasUndone = wasSeen && !hasGoal();
        EXPECT_EQ(GetStandings(guest), GetStandings(host));
    }
    EXPECT_TRUE(wasUndone);
}

TEST_F(LocalGameTest, WhoComesLateSeesTheSameBots)
{
    Phone& host = AddPhone(100);
    StartMatch(GameMode::Endless);
    ASSERT_TRUE(RunUntil([&] { return host.State().m_phase == GamePhase::Toy; }, 60));
    RunUntil([] { return false; }, 2);
    Phone& late = AddPhone(101);
    const Engine::Task<bool> joining = late.Join(GameMode::Endless);
    ASSERT_TRUE(PlayUntilResultsOf(0));
    ASSERT_TRUE(joining.Result());
    EXPECT_GE(CountGoals(GetStandings(host)), 3);
    EXPECT_EQ(GetStandings(host), GetStandings(late));
}

TEST_F(LocalGameTest, GoalsBringExperienceByTheirPlace)
{
    Phone& host = AddPhone(100);
    Phone& guest = AddPhone(101);
    StartMatch(GameMode::Endless);
    std::map<Phone*, int> expected;
    std::map<Phone*, std::size_t> wins; // Each brings a chest.
    const auto hasWon = [&] { return wins[&host] + wins[&guest] > 0; };
    for (int level = 0; level < 4 || (level < 30 && !hasWon()); ++level)
    {
        ASSERT_TRUE(PlayUntilResultsOf(level));
        const Standings standings = GetStandings(host);
        for (const auto& [phone, name] : {std::pair(&host, "Player 100"), std::pair(&guest, "Player 101")})
        {
            const SubFrame goal = std::get<0>(standings.at(name));
            const auto isBefore = [goal](const auto& entry)
            { return !std::get<0>(entry.second).IsNone() && std::get<0>(entry.second) < goal; };
            const int place = 1 + int(std::ranges::count_if(standings, isBefore));
            const auto getXP = [place = place]
            { return BalancingManager::Instance()->Get<XPBalancingData>().GetXPFromPlacement(place); };
            expected[phone] += goal.IsNone() ? 0 : phone->m_application.Do(getXP);
            EXPECT_EQ(GetTotalXP(*phone), expected[phone]) << name << ", level " << level;
            wins[phone] += place == 1 && !goal.IsNone();
            EXPECT_EQ(phone->m_application.Do([] { return RIROSave::ChestInstances.Get().size(); }), wins[phone]);
        }
    }
    EXPECT_TRUE(hasWon());
    EXPECT_GT(expected[&host] + expected[&guest], 0);
}

TEST_F(LocalGameTest, WhoComesBackIsNotRewardedAgain)
{
    AddPhone(100);
    Phone& guest = AddPhone(101);
    StartMatch(GameMode::Endless);
    ASSERT_TRUE(RunUntil([&] { return GetTotalXP(guest) > 0; }, 300));
    const int xp = GetTotalXP(guest);
    guest.ComeBack();
    RunUntil([] { return false; }, 2);
    ASSERT_TRUE(guest.m_simulation.LocalBall()->HasSunkBall());
    EXPECT_EQ(GetTotalXP(guest), xp);
}

TEST_F(LocalGameTest, IdleBotsSendEmotes)
{
    AddPhone(100);
    Phone& guest = AddPhone(101);
    StartMatch(GameMode::BestOf);
    std::set<PlayerId> senders;
    const auto listen = [&](const RIROPacket& packet)
    {
        const PlayerState* sender = guest.State().m_players.TryGetPlayerState(packet.m_data.m_senderOverride);
        ASSERT_TRUE(sender && sender->m_isBot);
        EXPECT_FALSE(guest.State().m_phase == GamePhase::Toy && sender->m_currentState == PlayState::Playing);
        senders.insert(sender->m_orvaneId);
    };
    guest.m_application.Do([&] { RealtimeManager::Instance()->OnPacketReceived().Add(listen); });
    RunUntil([&] { return guest.State().m_phase == GamePhase::Results; }, 120);
    EXPECT_GE(senders.size(), 3);
}

TEST_F(LocalGameTest, BoostsAreUsedUp)
{
    Phone& phone = AddPhone(100);
    phone.m_application.Do( // Elsewhere the shot might end in water.
        [] {
            CourseManager::Instance()->m_localCourseOverrides = {{"ENV_BEACH_01", "LEVELS_STRIP_01", 9}};
        });
    StartMatch(GameMode::Endless);
    ASSERT_TRUE(RunUntil([&] { return phone.State().m_phase == GamePhase::Toy; }, 60));
    const auto count = [&] { return phone.m_application.Do([] { return RIROSave::GetBoost(BoostType::Speed); }); };
    const int owned = count();
    phone.m_application.Do(
        [&]
        {
            BoostManager::Instance()->SaveBoostValue(BoostType::Wings, owned + 3); // Won meanwhile.
            EXPECT_TRUE(BoostManager::Instance()->SetBoost(phone.m_simulation, BoostType::Speed));
            phone.m_simulation.QueueAction({.m_type = PlayerInput::InputType::Hit, .m_velocity = {0, 0, 20}});
        });
    RunUntil([] { return false; }, 1);
    EXPECT_EQ(count(), owned);
    EXPECT_TRUE(RunUntil([&] { return count() == owned - 1; }, 20)); // Once the ball rests.
    const PlayerState& player = *phone.State().m_players.TryGetPlayerState(PlayerId(100));
    EXPECT_EQ(player.m_playerBoosts, (BoostCounts{{owned - 1, owned + 3, owned}}));
    phone.m_application.Do([&] { EXPECT_EQ(RIROSave::GetBoost(BoostType::Wings), owned + 3); });

    // The match corrects itself: it wasn't used after all. Then it was.
    for (const int left : {owned, owned - 1})
    {
        phone.m_simulation.GetMatch()
            .State()
            .m_players.TryGetPlayerState(PlayerId(100))
            ->m_playerBoosts[BoostType::Speed] = left;
        EXPECT_TRUE(RunUntil([&] { return count() == left; }, 1));
    }

    // Whoever leaves and comes back finds the match as the room has kept it, from before the shot.
    const std::uint32_t match = phone.State().m_levelShuffleSeed;
    const std::string room = phone.RoomName();
    phone.LeaveMatch();
    RunUntil([] { return false; }, 1);
    const Engine::Task<bool> back = phone.m_application.Do(
        [&room]
        {
            return ToyRoomController::Instance().JoinRoom(
                {.m_isPrivateRoom = true, .m_privateRoomName = room, .m_createRoomIfMissing = false});
        });
    ASSERT_TRUE(RunUntil([&] { return back.IsComplete() && back.Result(); }, 10));
    RunUntil([] { return false; }, 2);
    EXPECT_EQ(phone.State().m_levelShuffleSeed, match);
    EXPECT_EQ(count(), owned - 1);
}

TEST_F(LocalGameTest, AFalseHostTakesNoBoosts)
{
    Phone& host = AddPhone(100);
    Phone& guest = AddPhone(101);
    StartMatch(GameMode::Endless);
    ASSERT_TRUE(RunUntil([&] { return guest.State().m_phase == GamePhase::Toy; }, 60));
    const auto count = [&]
    { return guest.m_application.Do([] { return BoostManager::Instance()->GetBoostCountArray(); }); };
    const std::vector<std::int32_t> owned = count();
    ASSERT_GT(owned.front(), 0);

    // The guest leaves and comes back with none, says the host.
    Rollback::ByteWriter message(256);
    message.Write(Rollback::MessageType::PlayerEvent);
    message.Write(std::uint8_t(2));
    for (const auto event : {Rollback::PlayerEvent::Remove, Rollback::PlayerEvent::Add})
    {
        message.Write(
            host.m_simulation.Session()->CurrentFrameNumber() + Frame(5 + int(event == Rollback::PlayerEvent::Add)));
        Rollback::PlayerChange{event, {"101", {0, 0, 0}}}.Serialise(message);
    }
    host.m_application.Do(
        [&]
        {
            auto* layer = RealtimeManager::Instance()->GetComponent<Realtime::RoomServiceRealtimeLayer>();
            layer->RoomClient().RaiseEvent(0, std::as_bytes(message.Written()));
        });
    const auto& player = *guest.State().m_players.TryGetPlayerState(PlayerId(101));
    EXPECT_TRUE(RunUntil([&] { return player.m_playerBoosts[BoostType::Speed] == 0; }, 5));
    RunUntil([] { return false; }, 5);
    EXPECT_EQ(count(), owned);
}

TEST_F(LocalGameTest, PlayersWithOtherBalancingPlayElsewhere)
{
    for (const int id : {100, 101, 102})
        AddPhone(id);
    m_phones[1]->ChangeBalancing("base_drag", "1");
    for (const auto& phone : m_phones)
    {
        const Engine::Task<bool> joining = phone->Join(GameMode::BestOf);
        ASSERT_TRUE(RunUntil([&] { return joining.IsComplete() && joining.Result(); }, 10));
    }
    EXPECT_EQ(m_phones[0]->RoomName(), m_phones[2]->RoomName());
    EXPECT_NE(m_phones[0]->RoomName(), m_phones[1]->RoomName());
}

TEST_F(LocalGameTest, ALevelThatCannotBeShownEndsTheMatchAndIsToldWhenTheNextOnesCannotEither)
{
    Phone& phone = AddPhone(100, &m_stage);
    int further = 0;
    phone.m_application.Do(
        [&]
        {
            ToyRoomController::Instance().OnLoadMatch().Add(
                [&](GameMode mode)
                {
                    ++further;
                    ToyRoomController::Instance().OnPop();
                    phone.Join(mode).Forget();
                });
        });
    StartMatch(GameMode::Endless);
    m_stage.m_isBroken = true;
    EXPECT_TRUE(RunUntil([&] { return !phone.m_issues.empty(); }, 1000)); // Some levels share a scene.
    EXPECT_EQ(further, 2);
    EXPECT_THAT(phone.m_issues, testing::ElementsAre(Realtime::ErrorCode::FailedToJoinRoom));
}

TEST(RiroGame, SpeaksAsInThePhonesCountry)
{
    RiroGame game({.m_language = Engine::SystemLanguage::Portuguese, .m_country = "BR"}, {});
    game.Start();
    const std::string language =
        game.Application().Do([] { return Localisation::LocalisationManager::Instance()->CurrentLanguage(); });
    EXPECT_EQ(language, "portuguese_brazillian");
}

TEST(RiroGame, KeepsTheProfileFromOneRunToTheNext)
{
    const std::filesystem::path folder = testing::TempDir() + "riro_game" + std::to_string(getpid());
    for (int played = 0; played < 2; ++played)
    {
        RiroGame game({.m_userId = PlayerId(100), .m_alias = "Ann", .m_dataFolder = folder}, {});
        game.Start();
        game.Application().Do(
            [&]
            {
                EXPECT_EQ(RIROSave::TotalGamesPlayed.Get(), played);
                RIROSave::TotalGamesPlayed.Set(played + 1);
            });
        game.Application().Step();
    }
    std::filesystem::remove_all(folder);
}

TEST(RiroGame, SignsInToTheSameAccountEachTime)
{
    const std::filesystem::path folder = testing::TempDir() + "riro_account" + std::to_string(getpid());
    const Backend::LocalServer server(Backend::ServerSettings{});
    const auto play = [&]
    {
        RiroGame game({.m_alias = "Ann", .m_backEnd = server.Deployment(), .m_dataFolder = folder}, {});
        game.Start();
        game.Application().Step();
        EXPECT_TRUE(game.Application().Do([] { return RemoteConfigManager::Instance().BalancingDataResource(); }));
        return game.Player().Id();
    };
    const PlayerId first = play();
    EXPECT_GE(first, PlayerId(1000));
    EXPECT_EQ(play(), first);
    std::filesystem::remove_all(folder);
}

} // namespace
