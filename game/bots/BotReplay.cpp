#include "game/bots/BotReplay.h"

#include "game/match/Match.h"
#include "game/utils/MatchRandom.h"

#include <cmath>

namespace Game
{

using Engine::Vector3;
using InputType = PlayerInput::InputType;

namespace
{

constexpr Frame FirstFrame{3}; // Of a replay.
constexpr Frame ShortestRest{4};
constexpr Frame LongestRest{40}; // Who stands about for longer looks as if they had left.
constexpr float ShortestWay = 2;
constexpr float Radius = Engine::PhysicsWorld::BallRadius;

// From -range up to, but not including, range.
int GetBotStartVariance(int range, std::uint32_t seed)
{
    return int(MatchRandom(seed).Below(2 * std::uint32_t(range))) - range;
}

// How far the ball gets without a touch, at most.
float GetFreeWay(const Match& match, const Vector3& from, const Vector3& direction, float length)
{
    const Engine::PhysicsLevel& level = *match.CurrentLevel().m_collision;
    const Vector3 across = Radius * Vector3{direction.z, 0, -direction.x};
    for (const Vector3& edge : {from + across, from - across})
        if (const auto solid = level.RayCast(edge, direction, length, SolidLayers))
            length = solid->m_distance;
    return length;
}

bool IsDry(const Match& match, const Vector3& from, const Vector3& direction, float length)
{
    constexpr float Step = 1;
    constexpr float Room = 1.2F * Radius;

    const Engine::PhysicsLevel& level = *match.CurrentLevel().m_collision;
    for (float rolled = Step; rolled < length; rolled += Step)
        if (level.IsTouched(from + rolled * direction, Room, 1U << int(LevelObject::Water)))
            return false;
    return true;
}

} // namespace

void BotReplay::Add(const BotRecording& recording)
{
    const std::vector<BotKeyFrame> keyFrames = recording.GetKeyFrames();
    const auto isHit = [](const BotKeyFrame& keyFrame) { return keyFrame.m_input.m_type == InputType::Hit; };
    const auto hits = int(std::ranges::count_if(keyFrames, isHit));
    const std::size_t firstOfRecording = m_shots.size();
    Frame last;
    for (const BotKeyFrame& keyFrame : keyFrames)
    {
        const PlayerInput& input = keyFrame.m_input;
        const bool hasShot = m_shots.size() > firstOfRecording;
        if (hasShot && (isHit(keyFrame) || input.m_type == InputType::Goal))
            m_shots.back().m_to = input.m_position;
        if (!isHit(keyFrame))
            continue;
        const Frame wait = hasShot ? keyFrame.m_frame - last : FirstFrame;
        const Frame length = keyFrames.back().m_frame - keyFrames.front().m_frame + FirstFrame;
        const int shotsLeft = hits - int(m_shots.size() - firstOfRecording) - 1;
        m_shots.push_back({input.m_position, input.m_position, input.m_velocity, wait, length, hits, shotsLeft});
        last = keyFrame.m_frame;
    }
    std::erase_if(m_shots, IsVain);
}

// It hit a wall, or fell into the water.
bool BotReplay::IsVain(const Shot& shot)
{
    const Vector3 way = shot.m_to - shot.m_from;
    return way.x * way.x + way.z * way.z < ShortestWay * ShortestWay;
}

// Turns a shot, and makes it stronger or weaker, as much as the way to its end is another one from here.
Vector3 BotReplay::AimFrom(const Vector3& place, const Shot& shot)
{
    constexpr float Strongest = 1.5F;

    const Vector3& velocity = shot.m_velocity;
    const Vector3 recordedWay = shot.m_to - shot.m_from;
    const Vector3 way = shot.m_to - place;
    const float square = recordedWay.x * recordedWay.x + recordedWay.z * recordedWay.z;
    const float along = (recordedWay.x * way.x + recordedWay.z * way.z) / square;
    const float across = (recordedWay.x * way.z - recordedWay.z * way.x) / square;
    const Vector3 aimed{along * velocity.x - across * velocity.z, velocity.y, across * velocity.x + along * velocity.z};
    const float limit = std::min(Strongest * Engine::Length(velocity), Ball::MaxShotStrength);
    const float strength = Engine::Length(aimed);
    return strength > limit ? limit / strength * aimed : aimed;
}

PlayerInput BotReplay::GetInputAtFrame(const Ball& ball, Frame frame, const Pace& pace) const
{
    const Rollback::RollbackTime& time = ball.GetMatch().Time();
    if (ball.m_restsSince.IsNone() || ball.HasPendingHit() || frame < time.ToFrames(ball.m_restsSince) + ShortestRest)
        return {};
    if (pace.m_isGuest && IsWaitingAtGoal(ball))
        return {};
    const Shot* shot = FindShot(ball, pace.m_seed);
    const bool isFirst = ball.m_totalStrokes == 0;
    const Frame latest = (isFirst ? pace.m_start : time.ToFrames(ball.m_restsSince)) + LongestRest;
    if (!shot || frame < std::min(latest, GetDueFrame(*shot, ball, pace)))
        return {};
    if (isFirst && frame < latest && IsHeldUp(ball, AimFrom(ball.Body().m_position, *shot)))
        return {};
    PlayerInput hit = PlayerInput::Of(InputType::Hit, time.ToSubFrames(frame), ball.Body());
    hit.m_velocity = Aim(ball, *shot, pace);
    return hit;
}

// As recorded, if the ball lies where somebody shot from; else to a place in sight. Even the careless see water that
// lies right before them.
Vector3 BotReplay::Aim(const Ball& ball, const Shot& shot, const Pace& pace) const
{
    constexpr float Near = 1;
    constexpr float Farthest = 100; // On ground without any drag.

    const Vector3& place = ball.Body().m_position;
    const bool isKnown = Engine::Distance(shot.m_from, place) < Near && !IsBack(ball);
    const std::optional<Vector3> seen = isKnown ? std::nullopt : AimAtSight(ball, pace.m_seed);
    const Vector3 aimed = seen.value_or(AimFrom(place, shot));
    const Vector3 spoilt = Spoil(aimed, ball, pace);
    const Vector3 direction = Engine::Normalised(spoilt);
    const float length = std::min(Engine::Length(spoilt) / ball.Body().m_damping, Farthest);
    const Match& match = ball.GetMatch();
    return IsDry(match, place, direction, GetFreeWay(match, place, direction, length)) ? spoilt : aimed;
}

// To where a recorded shot ended and the ball can roll, as near to the goal as possible.
std::optional<Vector3> BotReplay::AimAtSight(const Ball& ball, std::uint32_t seed) const
{
    constexpr float Farther = 4; // So that a ball that slows down still reaches the goal.

    const Match& match = ball.GetMatch();
    const Vector3& place = ball.Body().m_position;
    const bool isBack = IsBack(ball);
    std::vector<Vector3> ways;
    int fewest = std::numeric_limits<int>::max();
    for (const Shot& shot : m_shots)
    {
        const Vector3 way{shot.m_to.x - place.x, 0, shot.m_to.z - place.z};
        const float length = Engine::Length(way);
        const Vector3 direction = Engine::Normalised(way);
        if (shot.m_shotsLeft > fewest || length < ShortestWay || (isBack && IsLikeLast(ball, way)) ||
            GetFreeWay(match, place, direction, length) < length || !IsDry(match, place, direction, length))
            continue;
        if (shot.m_shotsLeft < fewest)
            ways.clear();
        fewest = shot.m_shotsLeft;
        ways.push_back(fewest == 0 ? way + Farther * direction : way);
    }
    if (ways.empty())
        return std::nullopt;
    const std::uint32_t chosen = MatchRandom::Spread(seed + std::uint32_t(ball.m_totalStrokes)).Below(ways.size());
    const float strength = std::min(ball.Body().m_damping * Engine::Length(ways[chosen]), Ball::MaxShotStrength);
    return strength * Engine::Normalised(ways[chosen]);
}

// The last shot was in vain.
bool BotReplay::IsBack(const Ball& ball)
{
    return ball.m_totalStrokes > 0 && Engine::Distance(ball.m_lastHitPosition, ball.Body().m_position) < ShortestWay;
}

// However strong the shots: the same water lies on their way.
bool BotReplay::IsLikeLast(const Ball& ball, const Vector3& shot)
{
    constexpr float Alike = 0.4F;
    return Engine::Distance(Engine::Normalised(shot), Engine::Normalised(ball.m_ballHitVelocity)) <= Alike;
}

// By somebody before them who has yet to begin, and would be knocked away while they aim.
bool BotReplay::IsHeldUp(const Ball& ball, const Vector3& shot)
{
    constexpr float Ahead = 10;
    constexpr float Beside = 3 * Radius;

    const Vector3 direction = Engine::Normalised(Vector3{shot.x, 0, shot.z});
    const auto isInTheWay = [&](const Ball& other)
    {
        const Vector3 way = other.Body().m_position - ball.Body().m_position;
        const float along = Engine::Dot(way, direction);
        return other.IsVisible() && other.m_totalStrokes == 0 && along > 0 && along < Ahead &&
               Engine::Distance(way, along * direction) < Beside;
    };
    return std::ranges::any_of(ball.GetMatch().Balls(), isInTheWay);
}

// For the people who have yet to come there.
bool BotReplay::IsWaitingAtGoal(const Ball& ball)
{
    constexpr float Near = 12;

    const Match& match = ball.GetMatch();
    const auto isPlaying = [](const Ball& other) { return other.IsInPlay() && !other.m_isBot && !other.HasSunkBall(); };
    return Engine::Distance(match.CurrentLevel().m_goal, ball.Body().m_position) < Near &&
           std::ranges::any_of(match.Balls(), isPlaying);
}

// Turns the shot aside, and makes it weaker.
Vector3 BotReplay::Spoil(const Vector3& shot, const Ball& ball, const Pace& pace)
{
    constexpr std::uint32_t Steps = 1000;

    MatchRandom random = MatchRandom::Spread(~pace.m_seed + std::uint32_t(ball.m_totalStrokes)); // Not as the shot.
    const auto draw = [&] { return pace.m_carelessness * float(random.Below(Steps)) / float(Steps); };
    const float side = 2 * draw() - pace.m_carelessness;
    const float strength = (1 - draw() / 2) * Engine::Length(shot);
    return strength * Engine::Normalised(shot + side * Vector3{shot.z, 0, -shot.x});
}

const BotReplay::Shot* BotReplay::FindShot(const Ball& ball, std::uint32_t seed) const
{
    constexpr float Same = 0.1F;
    constexpr float Farther = 5;

    const Vector3& position = ball.Body().m_position;
    const bool isBack = IsBack(ball);
    const auto isNew = [&](const Shot& shot) { return !IsLikeLast(ball, AimFrom(position, shot)); };
    const bool wantsNew = isBack && std::ranges::any_of(m_shots, isNew);

    const auto distanceOf = [&](const Shot& shot)
    {
        const bool isWanted = !wantsNew || isNew(shot);
        return isWanted ? Engine::Distance(shot.m_from, position) : std::numeric_limits<float>::infinity();
    };
    float nearest = std::numeric_limits<float>::infinity();
    for (const Shot& shot : m_shots)
        nearest = std::min(nearest, distanceOf(shot));
    const float farthest = nearest + (isBack ? Farther : Same);
    const auto isNear = [&](const Shot& shot) { return distanceOf(shot) <= farthest; };

    const auto count = std::uint32_t(std::ranges::count_if(m_shots, isNear));
    if (count == 0)
        return nullptr;
    std::uint32_t chosen = MatchRandom::Spread(seed + std::uint32_t(ball.m_totalStrokes)).Below(count);
    return &*std::ranges::find_if(m_shots, [&](const Shot& shot) { return isNear(shot) && chosen-- == 0; });
}

Frame BotReplay::GetDueFrame(const Shot& shot, const Ball& ball, const Pace& pace)
{
    const int length = int(shot.m_length);
    const int slowLength = int(std::ceil(std::max(pace.m_timeMultiplier, 1.0F) * float(length)));
    const int pause = (slowLength - length) / shot.m_hits;
    if (ball.m_totalStrokes == 0)
        return pace.m_start + FirstFrame + Frame(std::max(pause + GetBotStartVariance(pause, pace.m_seed), 0));

    const Match& match = ball.GetMatch();
    const SubFrame delay = match.SecondsToSubFrames(match.Content().m_ball.m_hitBallDelaySeconds);
    return match.Time().ToFrames(ball.m_frameLastHit - delay) + shot.m_wait + Frame(pause);
}

} // namespace Game
