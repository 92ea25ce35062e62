#pragma once

#include "engine/physics/PhysicsLevel.h"

#include <functional>
#include <memory>

namespace Engine
{

// What a ball is to the solver, whole: who keeps these fields can put a world back to them.
struct BallBody
{
    Vector3 m_position;
    Quaternion m_rotation;
    Vector3 m_velocity;
    Vector3 m_angularVelocity; // radians a second
    float m_damping = 0;       // the share of speed and spin lost in a second
    bool m_isVisible = false;  // a hidden ball touches nothing and stands still
};

struct PhysicsEvent
{
    enum class Kind
    {
        ContactBegan,
        TriggerEntered,
        TriggerLeft
    };

    Kind m_kind;
    int m_ball;
    int m_collider; // of the level, or PhysicsWorld::FirstBall + the other ball
};

// Balls in a standing level. A step depends on nothing but the balls' fields, the level and the time step, to the last
// bit, so that a match can go back and play again.
//
// Balls fly straight from touch to touch within a step, and each touch is settled when it happens. So nothing passes
// through anything at any speed, and a ball at rest touches the floor once in each step.
class PhysicsWorld
{
public:
    static constexpr int BallCount = 8;
    static constexpr int FirstBall = 1 << 16;

    static constexpr float BallRadius = 0.75F;
    static constexpr float BallRestitution = 0.9F;    // between balls, which don't rub
    static constexpr float RollingResistance = 0.02F; // as a share of the weight
    static constexpr float Gravity = 9.81F;

    using Handler = std::function<void(const PhysicsEvent&)>;

    // The handler hears of touches at the end of a step, ball by ball in the order of their colliders. What it changes
    // on the balls stays; where it puts a ball, nothing counts as new.
    explicit PhysicsWorld(Handler handler = [](const PhysicsEvent&) {});

    // Write to a ball freely. What it touches in a new place counts as new in the next step, so save balls before you
    // move them, not between that and the step.
    BallBody& Ball(int ball) { return m_balls[ball]; }
    const BallBody& Ball(int ball) const { return m_balls[ball]; }

    // Makes a ball leave its triggers at once.
    void Hide(int ball);

    void SetLevel(std::shared_ptr<const PhysicsLevel> level);
    const PhysicsLevel& Level() const { return *m_level; }

    void Step(float seconds);

    // After the fields of saved balls were written back: finds out what they touch, and tells nobody.
    void Restored();

    // The colliders that a ball touches, triggers too, in order.
    std::span<const int> Touched(int ball) const { return m_touched[ball]; }

private:
    using Colliders = std::vector<int>;

    struct Hit
    {
        float m_time; // after the step's end for none
        int m_collider;
        float m_gap;
        Vector3 m_normal;
    };

    // A ball's way through the step so far. Its position is that of `m_since`.
    struct Course
    {
        float m_since;
        Bounds m_path; // of the rest of the way, if nothing comes between
        Hit m_next;
        int m_hits;
    };

    void ApplyForces();
    void Move();
    void Turn();
    void Report();

    void SetOut(int ball);
    Vector3 PositionAt(int ball, float time) const;
    Hit FindHit(int ball, float now);
    void Advance(int ball, float time);
    void HitLevel(int ball, const Hit& hit);
    void HitBall(int ball, int other, const Hit& hit);
    void Push(int ball, Vector3 way);
    void CountHit(int ball);

    void FindTouched(int ball, Colliders& touched);
    bool ReportBall(int ball);
    bool IsTrigger(int collider) const;

    Handler m_handler;
    std::shared_ptr<const PhysicsLevel> m_level;
    std::array<BallBody, BallCount> m_balls;

    // What the handler knows of. Between steps it follows from the balls' places.
    std::array<Colliders, BallCount> m_touched;

    // Working memory of a step.
    float m_stepLength = 0;
    std::array<NearShapes, BallCount> m_near;
    std::array<Course, BallCount> m_courses{};
    std::array<Colliders, BallCount> m_passed;
    std::array<Colliders, BallCount> m_touching;
    Colliders m_changed;
};

} // namespace Engine
