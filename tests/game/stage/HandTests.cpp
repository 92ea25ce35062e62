#include "engine/device/Device.h"
#include "engine/graphics/Camera.h"
#include "engine/objects/Find.h"
#include "engine/objects/Transform.h"
#include "engine/time/ClockSource.h"
#include "engine/ui/events/EventSystem.h"
#include "game/customization/VisualDataManager.h"
#include "game/effects/LookAtCamera.h"
#include "game/followers/GameManager.h"
#include "game/followers/LeaderboardManager.h"
#include "game/online/PlayerCosmetics.h"
#include "game/online/RIROPlayerManager.h"
#include "game/player/CourseManager.h"
#include "game/stage/BallBoostVisualsComponent.h"
#include "game/stage/Club.h"
#include "game/stage/GoalFlag.h"
#include "game/stage/MatchStage.h"
#include "game/stage/hand/BallLocalInput.h"
#include "game/stage/hand/BallPullbackEffect.h"
#include "game/start/RiroGame.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"
#include "services/rooms/server/LocalServer.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace std::chrono_literals;

namespace Game
{

namespace
{

using Phase = PointerEvent::Phase;

// A match against bots, up to the moment where the player may shoot.
class Hand
{
public:
    explicit Hand(
        const std::string& level = "LEVELS_STRIP_01", Vector2 screen = {1080, 1920}, GamePhase phase = GamePhase::Toy)
    {
        m_game.Start();
        const Task<bool> joining = m_game.Application().Do(
            [&]
            {
                Device::Current().m_screenWidth = int(screen.x);
                Device::Current().m_screenHeight = int(screen.y);
                GameObject::Create("Events").AddComponent<EventSystem>();
                m_stage.Follow(
                    m_game.Simulation(), {*GameManager::Instance(), *LeaderboardManager::Instance(),
                                          *RIROPlayerManager::Instance(), *VisualDataManager::Instance(),
                                          GameObject::Create("Pools").AddComponent<Core::ObjectPoolManager>()});
                CourseManager::Instance()->m_localCourseOverrides = {{"ENV_BEACH_01", level, -1}};
                return m_game.JoinRoom(GameMode::BestOf);
            });
        for (int frame = 0; frame < 3000 && m_game.State().m_phase != phase; ++frame)
            Run(16ms);
        Run(800ms); // Until a camera that follows the ball has come to rest.
    }

    void Run(std::chrono::milliseconds time)
    {
        for (; time > 0ms; time -= 16ms)
        {
            m_clock->Advance(16ms);
            m_rooms.Update();
            m_game.Application().Step();
        }
    }

    // On the ground, from the ball.
    void Point(Phase phase, const Vector3& place, int finger = 0)
    {
        m_game.Application().Do(
            [&]
            {
                const Vector3 ball = Ball().Body().m_position;
                const Vector3 point = MainCamera().WorldToScreenPoint({ball.x + place.x, 0, ball.z + place.z});
                Input::Current().m_pointers.push_back(
                    {.m_phase = phase, .m_id = finger, .m_position = {point.x, point.y}});
            });
        Run(16ms);
    }

    Vector3 Shot() const { return Ball().m_ballHitVelocity; }
    GameManager::Stage Stage()
    {
        return App().Do([] { return GameManager::Instance()->CurrentStage(); });
    }
    Camera& MainCamera() const { return *Camera::Main(); }
    const Game::Ball& Ball() const { return *const_cast<RiroGame&>(m_game).Simulation().LocalBall(); }
    RIROSimulation& Simulation() { return m_game.Simulation(); }
    Application& App() { return m_game.Application(); }

private:
    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Rooms::LocalServer m_rooms{*m_clock};
    MatchStage m_stage;
    RiroGame m_game{
        {.m_userId = PlayerId(100), .m_alias = "Ann", .m_clock = m_clock, .m_randomSeed = 1, .m_stage = &m_stage},
        [this](const std::string&) { return m_rooms.Open(); }};
};

void ExpectNear(const Vector3& actual, const Vector3& expected)
{
    EXPECT_LT(Distance(actual, expected), 0.1F)
        << actual.x << ' ' << actual.y << ' ' << actual.z << " instead of " << expected.x << " 0 " << expected.z;
}

} // namespace

TEST(Hand, ADragGivesTheShotsDirectionAndStrength)
{
    const struct
    {
        Vector3 m_finger;
        Vector3 m_velocity;
    } cases[] = {
        {{-1.001F, 0, 0}, {20, 0, 0}},            // The weakest one.
        {{5.1F, 0, -6.8F}, {-32.925F, 0, 43.9F}}, // Half way, to where the strength has come to 54.875.
        {{0, 0, -17}, {0, 0, 110}}};
    for (const auto& [finger, velocity] : cases)
    {
        Hand hand;
        hand.Point(Phase::Down, {1, 0, 2});
        hand.Point(Phase::Down, {0, 0, 0}, 1); // Another finger changes nothing.
        hand.Point(Phase::Move, {3, 0, 3});
        hand.Point(Phase::Move, finger);
        hand.Point(Phase::Up, {9, 0, 9}, 1);
        EXPECT_EQ(hand.Shot(), Vector3());
        hand.Point(Phase::Up, {2, 0, 2}); // It slips.
        hand.Run(200ms);
        ExpectNear(hand.Shot(), velocity);
    }
}

TEST(Hand, ATapProdsAndALongerOneDoesNothing)
{
    Hand hand("LEVELS_X_SHAPE_01"); // In a corner, where nobody bumps into the ball.
    const Vector3 forward = hand.App().Do([&] { return hand.MainCamera().GetTransform().Forward(); });
    hand.Point(Phase::Down, {0.3F, 0, 0.3F});
    hand.Run(1100ms);
    hand.Point(Phase::Up, {0.3F, 0, 0.3F});
    hand.Run(200ms);
    EXPECT_EQ(hand.Shot(), Vector3());

    hand.Point(Phase::Down, {0, 0, -4});
    hand.Point(Phase::Cancelled, {0, 0, -4}); // The phone rings.
    hand.Run(200ms);
    EXPECT_EQ(hand.Shot(), Vector3());

    hand.Point(Phase::Down, {0, 0, -4});
    for (const bool takesInput : {false, true}) // The connection is lost for a while.
        hand.App().Do([&] { FindObject<EventSystem>()->SetEnabled(takesInput); });
    hand.Run(200ms);
    EXPECT_EQ(hand.Shot(), Vector3());

    hand.Point(Phase::Down, {0.3F, 0, 0.3F});
    hand.Point(Phase::Up, {0.3F, 0, 0.3F});
    hand.Run(200ms);
    ExpectNear(hand.Shot(), Normalised(Vector3{forward.x, 0, forward.z}) * 5);
}

TEST(Hand, AnAimThatABumpTookAwayComesBackFromWhereTheFingerIs)
{
    Hand hand("LEVELS_L_SHAPE_01");
    const auto state = [&] { return hand.App().Do([] { return FindObject<BallPullbackEffect>()->CurrentState(); }); };
    hand.Point(Phase::Down, {0, 0, 2});
    hand.Point(Phase::Move, {0, 0, 8});
    hand.Simulation().LocalBall()->Body().m_velocity = {12, 0, 0};
    hand.Run(50ms); // It hasn't met its neighbour yet.
    EXPECT_EQ(state(), BallPullbackEffect::States::Hidden);
    for (int frame = 0; frame < 300 && !hand.Ball().IsBallAtRest(); ++frame)
        hand.Run(16ms);
    hand.Run(32ms);
    EXPECT_EQ(state(), BallPullbackEffect::States::Active);
    const Vector3 shown =
        hand.App().Do([] { return FindObject<BallPullbackEffect>()->GetTransform().Children().back()->Forward(); });
    hand.Point(Phase::Up, {});
    hand.Run(200ms);
    ExpectNear(Normalised(hand.Shot()), shown);
}

TEST(Hand, AFingerElsewhereTurnsTheCamera)
{
    Hand hand;
    const auto heading = [&] { return hand.App().Do([&] { return hand.MainCamera().GetTransform().Forward(); }); };
    const Vector3 before = heading();
    hand.Point(Phase::Down, {0, 0, 6});
    hand.Point(Phase::Move, {6, 0, 0});
    hand.Point(Phase::Up, {6, 0, 0});
    hand.Run(1500ms);
    EXPECT_EQ(hand.Shot(), Vector3());
    const float turn =
        Dot(Normalised(Vector3{before.x, 0, before.z}), Normalised(Vector3{heading().x, 0, heading().z}));
    EXPECT_LT(turn, 0.3F);
}

TEST(Hand, TheCameraKeepsTheShotBallInThePicture)
{
    Hand hand;
    hand.Point(Phase::Down, {0, 0, -2});
    hand.Point(Phase::Move, {-17, 0, 1});
    hand.Point(Phase::Up, {-17, 0, 1});
    for (int frame = 0; frame < 200 && hand.Ball().IsVisible(); ++frame)
    {
        hand.Run(16ms);
        const Vector3 place =
            hand.App().Do([&] { return hand.MainCamera().WorldToViewportPoint(hand.Ball().Body().m_position); });
        ASSERT_TRUE(place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1)
            << "frame " << frame << ": " << place.x << ", " << place.y;
    }
}

// On the phones of which there are most, and on the widest and the narrowest.
TEST(Hand, TheCountdownShowsTheHoleAndThePlayersBall)
{
    for (const char* level :
         {"LEVELS_L_SHAPE_01", "LEVELS_MOON_LARGE_01", "LEVELS_RECTANGLE_01", "LEVELS_STRIP_01", "LEVELS_T_SHAPE_01",
          "LEVELS_X_SHAPE_01"})
        for (const int height : {1440, 1920, 2520})
        {
            SCOPED_TRACE(Format("{0} on 1080x{1}", level, height));
            Hand hand(level, {1080, float(height)}, GamePhase::Loading);
            const auto find = [&](const Vector3& place)
            { return hand.App().Do([&] { return hand.MainCamera().WorldToViewportPoint(place); }); };
            while (hand.Simulation().State().m_phase != GamePhase::Toy)
            {
                hand.Run(100ms);
                if (GameManager::Stage::Countdown != hand.Stage())
                    continue;
                const Vector3 ball = find(hand.Ball().Body().m_position);
                const Vector3 hole = find(hand.Simulation().GetMatch().CurrentLevel().m_goal);
                ASSERT_TRUE(ball.x > 0.1F && ball.x < 0.9F && ball.y > 0.25F && ball.y < 0.6F)
                    << ball.x << ' ' << ball.y;
                ASSERT_TRUE(hole.x > 0.1F && hole.x < 0.9F && hole.y > 0.3F && hole.y < 0.85F)
                    << hole.x << ' ' << hole.y;
            }
        }
}

// With room below it to pull back.
TEST(Hand, ARoundBeginsWithTheBallBelowTheWayAhead)
{
    for (const char* level :
         {"LEVELS_L_SHAPE_01", "LEVELS_MOON_LARGE_01", "LEVELS_RECTANGLE_01", "LEVELS_STRIP_01", "LEVELS_T_SHAPE_01",
          "LEVELS_X_SHAPE_01"})
    {
        SCOPED_TRACE(level);
        Hand hand(level);
        const auto find = [&](const Vector3& place)
        { return hand.App().Do([&] { return hand.MainCamera().WorldToViewportPoint(place); }); };
        const Vector3 ball = hand.Ball().Body().m_position;
        const Vector3 onScreen = find(ball);
        EXPECT_TRUE(onScreen.x > 0.15F && onScreen.x < 0.85F && onScreen.y > 0.25F && onScreen.y < 0.45F)
            << onScreen.x << ", " << onScreen.y;

        const Level& course = hand.Simulation().GetMatch().CurrentLevel();
        const Vector3 way = Normalised(course.FindCameraZone(ball)->m_focus - ball);
        const Vector3 ahead = find(ball + 18 * Vector3{way.x, 0, way.z});
        EXPECT_TRUE(ahead.x > 0 && ahead.x < 1 && ahead.y > onScreen.y + 0.2F && ahead.y < 0.95F)
            << ahead.x << ", " << ahead.y;
    }
}

TEST(Hand, AClubSwingsBetweenTheShotAndTheBallsStart)
{
    Hand hand;
    const auto hasClub = [&]
    {
        return hand.App().Do(
            [] { return FindObject<Club>()->GetTransform().Children().front()->GetGameObject().ActiveSelf(); });
    };
    hand.Point(Phase::Down, {0, 0, -2});
    hand.Point(Phase::Move, {-6, 0, 0});
    EXPECT_FALSE(hasClub());
    hand.Point(Phase::Up, {-6, 0, 0});
    for (int frame = 0; frame < 20 && !hand.Ball().HasPendingHit(); ++frame)
        hand.Run(16ms);
    hand.Run(32ms);
    EXPECT_TRUE(hasClub());
    const Vector3 way = hand.App().Do([] { return FindObject<Club>()->GetTransform().Forward(); });
    ExpectNear(way, {1, 0, 0});
    hand.Run(1000ms);
    EXPECT_FALSE(hasClub());
}

TEST(Hand, ABallThatIsAModelRollsAndGoesWithItsItem)
{
    constexpr std::int32_t Duck = 10;
    Hand hand;
    Transform* object = nullptr;
    BallBoostVisualsComponent* visuals = nullptr;
    const auto wear = [&](std::int32_t item)
    {
        RIROPlayer player;
        player.m_ballId = item;
        const Task<> dressing = hand.App().Do([&] { return visuals->RefreshVisuals(player); });
        hand.Run(500ms);
        EXPECT_TRUE(dressing.IsComplete());
    };
    hand.App().Do(
        [&]
        {
            object = &GameObject::Create("Ball").GetTransform();
            visuals = &object->GetGameObject().AddComponent<BallBoostVisualsComponent>();
            visuals->Setup(0, *VisualDataManager::Instance());
        });
    const auto isPlain = [&] { return object->Children().front()->GetGameObject().ActiveSelf(); };

    wear(Duck);
    EXPECT_FALSE(isPlain());
    const Transform& model = *object->Children()[1];
    const Transform& rollingPart = *model.Children().front()->Children().front();
    visuals->Follow(hand.Ball());
    hand.Run(100ms);
    const Quaternion before = rollingPart.Rotation();
    const Vector3 toViewer = hand.App().Do([&] { return WayToViewer(object->Position()); });
    EXPECT_NEAR(Dot(rollingPart.Forward(), toViewer), -1, 0.01F);
    hand.Simulation().LocalBall()->Body().m_velocity = {8, 0, 0};
    hand.Run(100ms);
    EXPECT_LT(std::abs(Dot(rollingPart.Rotation(), before)), 0.99F);
    EXPECT_EQ(model.Rotation(), Quaternion());

    wear(-1);
    EXPECT_TRUE(isPlain());
}

TEST(Hand, AnArmedBoostIsSeenUntilItIsUsed)
{
    Hand hand;
    const auto countJets = [&]
    {
        return hand.App().Do(
            [] {
                return std::ranges::count_if(
                    FindObjects<Transform>(), [](const Transform* t) { return t->Name() == "Flame"; });
            });
    };
    EXPECT_EQ(countJets(), 0);
    hand.Simulation().QueueAction({.m_type = PlayerInput::InputType::BoostChanged, .m_boostType = BoostType::Speed});
    hand.Run(300ms);
    hand.Point(Phase::Down, {0, 0, -2});
    hand.Point(Phase::Up, {0, 0, -2});
    hand.Run(200ms);
    EXPECT_EQ(countJets(), 1);
    hand.Run(8000ms);
    EXPECT_EQ(countJets(), 0);
}

TEST(Hand, TheGoalShowsTheWinnersFlag)
{
    Hand hand;
    const LeaderboardManager& leaderboard = *hand.App().Do([] { return LeaderboardManager::Instance(); });
    for (int i = 0; i < 60 && leaderboard.Current().m_level.IsNone(); ++i)
        hand.Run(1000ms);
    hand.Run(600ms);
    hand.App().Do(
        [&]
        {
            const RIROPlayer* winner = RIROPlayerManager::Instance()->GetPlayerByID(leaderboard.Current().m_level);
            const Material* design = winner ? winner->m_flagMaterial.m_resource.Get() : nullptr;
            ASSERT_TRUE(design);
            auto& flag = *FindObject<GoalFlag>();
            const auto shown = [&flag] { return flag.GetComponent<MeshRenderer>()->SharedMaterial(); };
            EXPECT_TRUE(std::ranges::equal(shown()->Keywords(), design->Keywords()));

            RIROPlayer other = *winner;
            other.m_flagTexture.m_resource = &Texture::White();
            flag.UpdateFlag(other, false);
            EXPECT_EQ(shown()->GetTexture("_overlayImage"), &Texture::White());
        });
}

TEST(Hand, AnOldPictureGoesWithItsFlag)
{
    Hand hand;
    const auto player = std::make_shared<RIROPlayer>();
    hand.App().Do(
        [&]
        {
            player->m_flagTexture = {&Texture::White(), 7}; // Of the flag before.
            player->m_flagId = 0;
            LoadAndCacheCosmetics(player, *VisualDataManager::Instance()).Forget();
        });
    hand.Run(1000ms);
    hand.App().Do(
        [&]
        {
            EXPECT_TRUE(player->m_flagMaterial.m_resource);
            EXPECT_FALSE(player->m_flagTexture.m_resource);
        });
}

} // namespace Game
