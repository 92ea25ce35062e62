/*
 * Moves the balls through a step by jumping from hit to hit. Step adds gravity and damping, then
 * Move settles the earliest hit among all balls, again and again, and searches anew for those
 * whose way has changed. Turn and Report follow once the places are final. m_courses ties each
 * ball's position to a moment, so a hit may change a velocity only after Advance has brought the
 * ball up to that moment. m_passed gathers what was met on the way, and Report weighs it against
 * m_touched to tell the handler what is new or gone.
 */
#include "engine/physics/PhysicsWorld.h"

#include <cassert>
#include <utility>

namespace Engine
{

namespace
{
using Kind = PhysicsEvent::Kind;

// Impacts at or below this get no bounce, so a ball comes to rest instead of hopping ever lower.
constexpr float MinBounceSpeed = 0.5F;

// A ball with more hits in one step is jammed, and stops.
constexpr int MaxHits = 48;

// Measured from the centre. FindTouched counts colliders up to this distance, and Around widens
// its boxes by as much, so that none of them is left out.
constexpr float Reach = PhysicsWorld::BallRadius + TouchDistance;
constexpr float PairReach = 2 * PhysicsWorld::BallRadius + TouchDistance;

// Where a ball is on its way between two places.
Bounds Around(const Vector3& from, const Vector3& to)
{
    const Vector3 reach = Reach * Vector3::One;
    const Bounds ends = Join({from, from}, {to, to});
    return {ends.m_min - reach, ends.m_max + reach};
}

std::optional<Touch> FindBallTouch(const Shape& shape, const Vector3& from, const Vector3& velocity, float duration)
{
    return FindTouch(
        from, velocity, PhysicsWorld::BallRadius, duration,
        [&](const Vector3& centre) { return FindNearest(shape, centre); });
}

// Stands for the other ball of a pair, as a point. Two balls with the same centre are parted along
// Right, which avoids dividing by zero.
Nearest FromPoint(const Vector3& offset)
{
    const float distance = Length(offset);
    return {distance, distance > 0 ? offset / distance : Vector3::Right};
}

// Speeds are along the outward normal of what is hit, and hold the gravity of the whole step. `pull` is the part of it
// that is still to come: it doesn't bounce, or each bounce would add energy.
float SpeedAfterHit(float speed, float pull, float restitution)
{
    // The speed without the gravity still to come, positive on the way in. With speed -5, pull
    // -0.1 and restitution 0.5, the impact is 4.9, the bounce 2.45 and the result 2.35.
    const float impact = pull - speed;
    const float bounce = impact > MinBounceSpeed ? restitution * impact : 0;
    // Never less than the speed before, so a ball that is already leaving isn't held back. Without
    // a bounce, a ball on a floor gets exactly 0, which HitLevel checks for.
    return std::max(speed, std::max(bounce + pull, 0.0F));
}

bool Has(std::span<const int> colliders, int collider)
{
    return std::ranges::find(colliders, collider) != colliders.end();
}

// ---- What holds for every step, for tests --------------------------------------------------------------------------

using Balls = std::array<BallBody, PhysicsWorld::BallCount>;

// For each unit of mass. A ball that was pushed up out of something has gained nothing.
float EnergyOf(const BallBody& ball, float highest)
{
    const float rolling = PhysicsWorld::BallRadius * Length(ball.m_angularVelocity);
    return Dot(ball.m_velocity, ball.m_velocity) / 2 + rolling * rolling / 5 +
           PhysicsWorld::Gravity * std::min(ball.m_position.y, highest);
}

[[maybe_unused]] bool HaveGainedEnergy(const Balls& balls, const Balls& before)
{
    constexpr float Tolerance = 0.01F;
    constexpr float Rounding = 1e-5F;
    // Summed over the balls, since a hit may hand energy from one to another.
    float gained = 0;
    // Starts at 1 so that balls at rest have a tolerance too, of 0.01 + 0.00001.
    float all = 1;
    for (std::size_t i = 0; i < balls.size(); ++i)
        if (balls[i].m_isVisible)
        {
            const float height = before[i].m_position.y;
            gained += EnergyOf(balls[i], height) - EnergyOf(before[i], height);
            all += Dot(before[i].m_velocity, before[i].m_velocity) +
                   Dot(before[i].m_angularVelocity, before[i].m_angularVelocity);
        }
    return gained > Tolerance * std::sqrt(all) + Rounding * all;
}

float DepthIn(const PhysicsLevel& level, const Vector3& centre)
{
    float depth = 0;
    level.Shapes().ForEach(
        Around(centre, centre),
        [&](int index)
        {
            const LevelShape& shape = level.Shapes()[index];
            if (!shape.m_isTrigger)
                depth = std::max(depth, PhysicsWorld::BallRadius - FindNearest(shape.m_shape, centre).m_distance);
        });
    return depth;
}

// A ball may have been put inside something before the step, so only going deeper counts.
[[maybe_unused]] bool HasEnteredWall(const PhysicsLevel& level, const Balls& balls, const Balls& before)
{
    constexpr float Tolerance = 0.01F;
    for (std::size_t i = 0; i < balls.size(); ++i)
        if (balls[i].m_isVisible &&
            DepthIn(level, balls[i].m_position) > DepthIn(level, before[i].m_position) + Tolerance)
            return true;
    return false;
}
} // namespace

PhysicsWorld::PhysicsWorld(Handler handler) : m_handler(std::move(handler))
{
    SetLevel(std::make_shared<PhysicsLevel>());
}

void PhysicsWorld::SetLevel(std::shared_ptr<const PhysicsLevel> level)
{
    m_level = std::move(level);
    // These point into the level's tree, which m_level keeps alive, so both must change together.
    // The level must not be null.
    for (NearShapes& near : m_near)
        near.SetTree(&m_level->Shapes());
    // Old collider indices mean nothing in the new level, so touches are found afresh and no
    // TriggerLeft is sent.
    Restored();
}

void PhysicsWorld::Hide(int ball)
{
    m_balls[ball].m_isVisible = false;
    for (Colliders& touched : m_touched)
        std::erase(touched, FirstBall + ball);
    // The front is read anew each time and taken off before the call, since the handler may change
    // this list, for instance by hiding the ball again. Contacts with solids and balls end without
    // an event.
    for (Colliders& touched = m_touched[ball]; !touched.empty();)
    {
        const int collider = touched.front();
        touched.erase(touched.begin());
        if (IsTrigger(collider))
            m_handler({Kind::TriggerLeft, ball, collider});
    }
}

void PhysicsWorld::Restored()
{
    for (int ball = 0; ball < BallCount; ++ball)
        FindTouched(ball, m_touched[ball]);
}

void PhysicsWorld::Step(float seconds)
{
    [[maybe_unused]] const Balls before = m_balls;
    // Must be set first, as the stages below read it.
    m_stepLength = seconds;
    ApplyForces();
    Move();
    Turn();
    assert(!HaveGainedEnergy(m_balls, before));
    assert(!HasEnteredWall(*m_level, m_balls, before));
    Report();
}

// Damping slows speed and spin alike, so that a rolling ball goes on rolling.
void PhysicsWorld::ApplyForces()
{
    for (BallBody& body : m_balls)
    {
        if (!body.m_isVisible)
            continue;
        // Stays at 0 or above, so strong damping stops a ball rather than turning it back. Damping
        // 0.5 and a step of 0.02 s keep 0.99.
        const float kept = std::max(1 - body.m_damping * m_stepLength, 0.0F);
        // Gravity of the whole step goes in at once, which lets balls fly straight between hits.
        // HitLevel and HitBall allow for the part still to come.
        body.m_velocity = kept * (body.m_velocity - Vector3{0, Gravity * m_stepLength, 0});
        body.m_angularVelocity *= kept;
    }
}

// Settles the hits of all balls in the order of time.
void PhysicsWorld::Move()
{
    for (int ball = 0; ball < BallCount; ++ball)
    {
        m_courses[ball] = {};
        m_passed[ball].clear();
        SetOut(ball);
    }
    // A loop of its own, since FindHit looks at the paths of the other balls too.
    for (int ball = 0; ball < BallCount; ++ball)
        m_courses[ball].m_next = FindHit(ball, 0);

    while (true)
    {
        // Of equal times the lowest ball comes first, so the order is fixed.
        const auto first = std::ranges::min_element(m_courses, {}, [](const Course& c) { return c.m_next.m_time; });
        // A copy, as m_next is overwritten below while the time is still needed.
        const Hit hit = first->m_next;
        // With nothing to hit, FindHit gives a time past the end. The loop can't go on for ever:
        // each hit counts for the ball that found it, and a ball beyond MaxHits finds no more.
        if (hit.m_time > m_stepLength)
            break;

        const int ball = int(first - m_courses.begin());
        const int other = hit.m_collider < FirstBall ? ball : hit.m_collider - FirstBall;
        if (other == ball)
            HitLevel(ball, hit);
        else
            HitBall(ball, other, hit);

        // Out of date are the hits of the turned balls and of those that were about to hit one. If
        // a turned ball now heads for a third, its own search finds the pair, so the third can
        // keep its hit.
        const auto isTurned = [&](int i) { return i == ball || i == other; };
        SetOut(ball);
        SetOut(other);
        for (int i = 0; i < BallCount; ++i)
            if (isTurned(i) || isTurned(m_courses[i].m_next.m_collider - FirstBall))
                m_courses[i].m_next = FindHit(i, hit.m_time);
    }
    for (int ball = 0; ball < BallCount; ++ball)
        Advance(ball, m_stepLength);
}

// Takes the ball's velocity as its course for the rest of the step.
void PhysicsWorld::SetOut(int ball)
{
    m_courses[ball].m_path = Around(m_balls[ball].m_position, PositionAt(ball, m_stepLength));
}

Vector3 PhysicsWorld::PositionAt(int ball, float time) const
{
    return m_balls[ball].m_position + (time - m_courses[ball].m_since) * m_balls[ball].m_velocity;
}

PhysicsWorld::Hit PhysicsWorld::FindHit(int ball, float now)
{
    const BallBody& body = m_balls[ball];
    const Course& course = m_courses[ball];
    Hit hit{m_stepLength + 1, 0, 0, {}};
    // A jammed ball looks for no hits, though others may still find it.
    if (!body.m_isVisible || course.m_hits > MaxHits)
        return hit;

    // The balls differ in m_since, so their places are all taken at `now`, and touch times count
    // from there.
    const Vector3 from = PositionAt(ball, now);
    const float rest = m_stepLength - now;
    const auto consider = [&](const std::optional<Touch>& touch, int collider)
    {
        // Only an earlier touch replaces the last, so at equal times the level goes before balls
        // and lower indices before higher.
        if (touch && now + touch->m_time < hit.m_time)
            hit = {now + touch->m_time, collider, touch->m_gap, touch->m_normal};
    };
    m_near[ball].ForEach(
        course.m_path,
        [&](const LevelShape& shape)
        {
            if (!shape.m_isTrigger)
                consider(FindBallTouch(shape.m_shape, from, body.m_velocity, rest), shape.m_collider);
        });
    for (int other = 0; other < BallCount; ++other)
        if (Overlap(m_courses[other].m_path, course.m_path) && other != ball && m_balls[other].m_isVisible)
            consider(
                FindTouch(
                    from - PositionAt(other, now), body.m_velocity - m_balls[other].m_velocity, 2 * BallRadius, rest,
                    FromPoint),
                FirstBall + other);
    return hit;
}

// Takes a ball on to where it is at a time, through the triggers on its way.
void PhysicsWorld::Advance(int ball, float time)
{
    BallBody& body = m_balls[ball];
    Course& course = m_courses[ball];
    if (!body.m_isVisible)
        return;
    // Reckoned from the present velocity, so this must run before a hit changes it.
    const Vector3 to = PositionAt(ball, time);
    m_near[ball].ForEach(
        Around(body.m_position, to),
        [&](const LevelShape& shape)
        {
            if (shape.m_isTrigger &&
                FindBallTouch(shape.m_shape, body.m_position, body.m_velocity, time - course.m_since))
                m_passed[ball].push_back(shape.m_collider);
        });
    body.m_position = to;
    course.m_since = time;
}

void PhysicsWorld::HitLevel(int ball, const Hit& hit)
{
    constexpr float SpinShare = 2.5F; // A solid ball's moment of inertia is radius² / 2.5 for each unit of mass.

    Advance(ball, hit.m_time);
    // Noted here so that the contact is reported even if the ball has bounced away by the end of
    // the step.
    m_passed[ball].push_back(hit.m_collider);

    BallBody& body = m_balls[ball];
    const Vector3& normal = hit.m_normal;
    const PhysicsLevel::Material& material = m_level->MaterialOf(hit.m_collider);
    // A negative gap is an overlap: at -0.01 the ball moves out by 0.01.
    body.m_position += std::max(-hit.m_gap, 0.0F) * normal;

    const float speed = Dot(body.m_velocity, normal);
    // Gravity of the rest of the step along the normal. On a level floor 0.01 s before the end it
    // is -0.0981, on an upright wall 0.
    const float pull = -Gravity * (m_stepLength - hit.m_time) * normal.y;
    const float leaving = SpeedAfterHit(speed, pull, material.m_restitution);
    // Never negative. Friction and rolling resistance are reckoned as shares of this push.
    const float push = leaving - speed;
    body.m_velocity += push * normal;

    // Friction works against the sliding of the surfaces, up to where the ball rolls.
    const Vector3 sliding = body.m_velocity - leaving * normal - BallRadius * Cross(body.m_angularVelocity, normal);
    const float slip = Length(sliding);
    if (slip > 0)
    {
        // A rub changes the sliding by 3.5 times itself: once through the speed, 2.5 times through
        // the spin. So sliding at 3.5 needs a rub of 1 to become rolling, unless friction * push
        // allows less.
        const Vector3 rub = -std::min(material.m_friction * push / slip, 1 / (1 + SpinShare)) * sliding;
        body.m_velocity += rub;
        body.m_angularVelocity -= SpinShare / BallRadius * Cross(normal, rub);
    }
    if (leaving == 0)
    {
        const float rolling = Length(body.m_velocity);
        // In a step of 0.01 s a level floor pushes a resting ball by 0.0981, and rolling loses
        // 0.02 of that, about 0.002. Spin shrinks by the same share, so rolling stays rolling.
        // Without speed, the spin stops too.
        const float kept = rolling > 0 ? std::max(1 - RollingResistance * push / rolling, 0.0F) : 0;
        body.m_velocity *= kept;
        body.m_angularVelocity *= kept;
    }
    CountHit(ball);
}

void PhysicsWorld::HitBall(int ball, int other, const Hit& hit)
{
    // Each ball has its own m_since, so both are brought to the hit before either changes.
    Advance(ball, hit.m_time);
    Advance(other, hit.m_time);
    m_passed[ball].push_back(FirstBall + other);
    m_passed[other].push_back(FirstBall + ball);

    if (hit.m_gap < 0)
    {
        // The normal points from the other ball to this one, so a gap of -0.02 moves them 0.01
        // each, apart.
        Push(ball, -hit.m_gap / 2 * hit.m_normal);
        Push(other, hit.m_gap / 2 * hit.m_normal);
    }

    // One of the two may lie on the floor and fall no further, so the other's gravity counts in full.
    const float speed = Dot(m_balls[ball].m_velocity - m_balls[other].m_velocity, hit.m_normal);
    const float pull = -Gravity * (m_stepLength - hit.m_time) * std::abs(hit.m_normal.y);
    // The balls weigh the same, so each takes half of the change. Closing at 4 without pull, they
    // part at 3.6: a change of 7.6, or 3.8 each.
    const Vector3 push = (SpeedAfterHit(speed, pull, BallRestitution) - speed) / 2 * hit.m_normal;
    m_balls[ball].m_velocity += push;
    m_balls[other].m_velocity -= push;
    CountHit(ball);
    CountHit(other);
}

// Moves a ball at once, as far as the level lets it, and on along what stops it.
void PhysicsWorld::Push(int ball, Vector3 way)
{
    constexpr int MaxTurns = 3;

    Vector3& position = m_balls[ball].m_position;
    for (int turn = 0; turn < MaxTurns; ++turn)
    {
        // Times are shares of `way` here, 1 being all of it. Each stop found shortens the search
        // among the shapes after it.
        Touch stop{.m_time = 1, .m_gap = 0, .m_normal = {}};
        m_near[ball].ForEach(
            Around(position, position + way),
            [&](const LevelShape& shape)
            {
                if (const auto touch = FindBallTouch(shape.m_shape, position, way, stop.m_time);
                    touch && !shape.m_isTrigger)
                    stop = *touch;
            });
        position += stop.m_time * way;
        // The rest, without its part into the surface, is for the next turn. With no stop nothing
        // is left; what remains after the last turn is dropped.
        way = (1 - stop.m_time) * (way - Dot(way, stop.m_normal) * stop.m_normal);
    }
}

void PhysicsWorld::CountHit(int ball)
{
    // Holds for later hits as well: a jammed ball that is pushed loses the speed at once.
    if (++m_courses[ball].m_hits > MaxHits)
        m_balls[ball].m_velocity = m_balls[ball].m_angularVelocity = Vector3::Zero;
}

void PhysicsWorld::Turn()
{
    for (BallBody& body : m_balls)
    {
        if (!body.m_isVisible)
            continue;
        // half * (15 - square) / (15 - 6 * square) is close to the tangent of half the angle, up to a whole turn.
        const Vector3 half = m_stepLength / 2 * body.m_angularVelocity;
        const float square = Dot(half, half);
        // Both parts keep the common factor 15 - 6 * square, which Normalised takes out. Dividing
        // by it would fail close to half a turn, where it goes through 0.
        const Vector3 axis = (15 - square) * half;
        body.m_rotation = Normalised(Quaternion{axis.x, axis.y, axis.z, 15 - 6 * square} * body.m_rotation);
    }
}

void PhysicsWorld::FindTouched(int ball, Colliders& touched)
{
    // The list is filled in rising order, the level first and balls after it, since ReportBall
    // compares whole lists.
    touched.clear();
    const BallBody& body = m_balls[ball];
    if (!body.m_isVisible)
        return;
    m_near[ball].ForEach(
        Around(body.m_position, body.m_position),
        [&](const LevelShape& shape)
        {
            // The shapes of one collider follow each other.
            if (FindNearest(shape.m_shape, body.m_position).m_distance <= Reach &&
                (touched.empty() || touched.back() != shape.m_collider))
                touched.push_back(shape.m_collider);
        });
    for (int other = 0; other < BallCount; ++other)
    {
        const Vector3 offset = m_balls[other].m_position - body.m_position;
        if (Dot(offset, offset) <= PairReach * PairReach && other != ball && m_balls[other].m_isVisible)
            touched.push_back(FirstBall + other);
    }
}

void PhysicsWorld::Report()
{
    // Done for all balls before the first event, so that events follow from where the step ended,
    // even if the handler moves balls.
    for (int ball = 0; ball < BallCount; ++ball)
        FindTouched(ball, m_touching[ball]);

    bool hasChanged = false;
    for (int ball = 0; ball < BallCount; ++ball)
        hasChanged |= ReportBall(ball);
    // ReportBall adds to m_touched out of order, so the lists must be made anew in any case.
    if (hasChanged)
        Restored(); // The handler may have moved balls.
}

// Tells what a ball has begun or ceased to touch since the last step, also if only on the way.
bool PhysicsWorld::ReportBall(int ball)
{
    Colliders& known = m_touched[ball];
    const Colliders& touching = m_touching[ball];
    const auto isKnown = [&](int collider) { return Has(known, collider); };
    if (touching == known && std::ranges::all_of(m_passed[ball], isKnown))
        return false;

    // A merged copy, since the handler may change `known` by hiding the ball. Sorting sets the
    // order of events and puts equal colliders side by side, as std::unique needs.
    m_changed = m_passed[ball];
    m_changed.insert(m_changed.end(), touching.begin(), touching.end());
    m_changed.insert(m_changed.end(), known.begin(), known.end());
    std::ranges::sort(m_changed);
    m_changed.erase(std::unique(m_changed.begin(), m_changed.end()), m_changed.end());

    for (int collider : m_changed)
    {
        // Asked for each collider, as the handler may have hidden the ball meanwhile.
        if (!isKnown(collider) && m_balls[ball].m_isVisible)
        {
            // Comes before the call, so that a Hide in the handler can still tell of leaving this
            // trigger.
            known.push_back(collider);
            m_handler({IsTrigger(collider) ? Kind::TriggerEntered : Kind::ContactBegan, ball, collider});
        }
        // A trigger crossed within the step is entered above and left here. After a Hide the list
        // is empty, so nothing is told twice.
        if (!Has(touching, collider) && std::erase(known, collider) && IsTrigger(collider))
            m_handler({Kind::TriggerLeft, ball, collider});
    }
    return true;
}

bool PhysicsWorld::IsTrigger(int collider) const
{
    // Balls are ruled out first, as their numbers don't index the level's materials.
    return collider < FirstBall && m_level->MaterialOf(collider).m_isTrigger;
}

} // namespace Engine
