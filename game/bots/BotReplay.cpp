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

// From -range up to, but not including, range.
int GetBotStartVariance(int range, std::uint32_t seed)
{
    return int(MatchRandom(seed).Below(2 * std::uint32_t(range))) - range;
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
        m_shots.push_back({input.m_position, input.m_position, input.m_velocity, wait, length, hits});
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
    const Shot* shot = FindShot(ball, pace.m_seed);
    const bool isFirst = ball.m_totalStrokes == 0;
    const Frame latest = (isFirst ? pace.m_start : time.ToFrames(ball.m_restsSince)) + LongestRest;
    if (!shot || frame < std::min(latest, GetDueFrame(*shot, ball, pace)))
        return {};
    const Vector3 velocity = AimFrom(ball.Body().m_position, *shot);
    if (isFirst && frame < latest && IsHeldUp(ball, velocity))
        return {};
    PlayerInput hit = PlayerInput::Of(InputType::Hit, time.ToSubFrames(frame), ball.Body());
    hit.m_velocity = IsBack(ball) ? velocity : Spoil(velocity, ball, pace);
    return hit;
}

// The last shot was in vain. Such a player takes more care.
bool BotReplay::IsBack(const Ball& ball)
{
    return ball.m_totalStrokes > 0 && Engine::Distance(ball.m_lastHitPosition, ball.Body().m_position) < ShortestWay;
}

// By somebody before them who has yet to begin, and would be knocked away while they aim.
bool BotReplay::IsHeldUp(const Ball& ball, const Vector3& shot)
{
    constexpr float Ahead = 10;
    constexpr float Beside = 3 * Engine::PhysicsWorld::BallRadius;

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
    constexpr float Alike = 0.4F; // Ways, however strong the shots: the same water lies on them.

    const Vector3& position = ball.Body().m_position;
    const Vector3 last = Engine::Normalised(ball.m_ballHitVelocity);
    const bool isBack = IsBack(ball);
    const auto isNew = [&](const Shot& shot)
    { return Engine::Distance(Engine::Normalised(AimFrom(position, shot)), last) > Alike; };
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
