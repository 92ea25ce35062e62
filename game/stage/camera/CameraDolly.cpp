#include "game/stage/camera/CameraDolly.h"

#include "engine/animation/AnimationCurve.h"
#include "engine/objects/Transform.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/time/Clock.h"
#include "game/stage/camera/FieldOfView.h"
#include "packages/models/Shapes.h"

#include <numbers>

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<CameraDolly> s_dolly;

// Lengths in units, angles in degrees, speeds as parts of what is left that a second takes.
constexpr float Behind = 22;
constexpr float NearHole = 12;
constexpr float FarFromHole = 35;
constexpr float LowestHeight = 29;
constexpr float HighestHeight = 42;
constexpr float IntroductionHeight = 42;
constexpr float NarrowestView = 46;
constexpr float WidestView = 54;
constexpr float IntroductionView = 50;
constexpr float NarrowestShape = 9 / 19.5F; // Of screens for which these are made.
constexpr float HeightChangeTime = 1;
constexpr float LookAtTargetFirmness = 0.7F;
constexpr float GlideTime = 2; // To another target, starting softly.

constexpr float CelebrationTime = 2.8F;
constexpr float CelebrationHeight = 19;
constexpr float CelebrationView = 30;

constexpr float AsidePart = 0.8F;
constexpr float FurthestAside = 8;
constexpr float FurthestBack = 45;
constexpr float AsideHardness = 2;
constexpr float ShiftHardness = 8;

constexpr float PlayerHardness = 8;
constexpr float IntroductionHardness = 2;
constexpr float OffsetHardness = 3;
constexpr float FastestTurn = 90; // Degrees a second, where it turns by itself. More makes players dizzy.
constexpr float TurnPickup = 240; // How much faster it turns after a second.
const AnimationCurve TrackerHardness{{0, 0.5F, 0, 0}, {1, 2.5F, 0, 0}}; // Calm where a ball circles the hole.

constexpr Vector3 DefaultOffset{-8.5F, 0, 0};
constexpr Vector3 SpectatingOffset{7, 0, 0};
constexpr Vector3 CelebrationOffset{-5, 0, 0};

// Where in the picture something has to be, from -1 to 1. Above and below lie the match's texts and buttons.
struct Frame
{
    Vector2 m_least;
    Vector2 m_most;
};
constexpr Frame FrameOfBall{{-0.7F, -0.32F}, {0.7F, 0.6F}};
constexpr Frame FrameOfHole{{-0.76F, -0.42F}, {0.76F, 0.6F}};

// The texts above take more of a wide screen's height.
Frame FrameOfHoleFor(float shape)
{
    Frame frame = FrameOfHole;
    frame.m_most.y -= 0.7F * (std::clamp(shape, NarrowestShape, InterfaceShape) - NarrowestShape);
    return frame;
}

// The same along one side of the picture, for a place that lies so far to the side and ahead.
struct Framed
{
    float m_place;
    float m_distance;
    float m_least;
    float m_most;
};

// How far a camera has to draw back, at least, for both to be in their frames.
float DrawBack(const Framed& a, const Framed& b)
{
    const auto between = [](const Framed& low, const Framed& high)
    {
        const float most = low.m_place - low.m_least * low.m_distance;
        const float least = high.m_place - high.m_most * high.m_distance;
        return (least - most) / (high.m_most - low.m_least);
    };
    return std::max({between(a, b), between(b, a), 0.0F});
}

// How far aside it moves then, near to a wish.
float MoveAside(const Framed& thing, float back, float wish)
{
    const float distance = thing.m_distance + back;
    return std::clamp(wish, thing.m_place - thing.m_most * distance, thing.m_place - thing.m_least * distance);
}

float AngleBetween(const Quaternion& a, const Quaternion& b)
{
    return 360 / std::numbers::pi_v<float> * std::acos(std::min(std::abs(Dot(a, b)), 1.0F));
}

Vector3 OnGround(const Vector3& way)
{
    return {way.x, 0, way.z};
}

} // namespace

void CameraDolly::OnWake()
{
    m_swivel = &GameObject::Create("Swivel", &GetTransform()).GetTransform();
    m_camera = &GameObject::Create("Match Camera", m_swivel).AddComponent<Camera>();
    m_camera->m_isMain = true;
    m_current = {IntroductionHeight, IntroductionView};
}

// ---- What it looks at ----------------------------------------------------------------------------------------------

void CameraDolly::SetChaseTarget(const Transform& target, bool snapToPosition)
{
    constexpr float Near = 4; // It is on its way there already: to the hole, when the ball has just sunk.
    if (!m_targetObject || Length(OnGround(m_targetObject->Position() - target.Position())) > Near)
        m_timeAtTarget = 0;
    m_targetObject = &target;
    if (snapToPosition)
        SnapToTarget();
}

void CameraDolly::ShowLevel(const Level& level, const Transform& goal, const Vector3& start)
{
    m_level = &level;
    m_start = start;
    const Bounds course = Models::Surround(level.m_outline);
    m_middle = (course.m_min + course.m_max) / 2;
    m_goalObject = &goal;
    m_heightState = HeightState::Introduction;
    m_orbitState = OrbitState::Introduction;
    m_offsetState = OffsetState::Spectating;
    m_isFocusing = true;
    m_focusOverride.reset();
    m_celebrationTime = 0;
    if (const Level::CameraZone* zone = level.FindCameraZone(start))
        SetFocusOverride(*zone);
    Focus(start);
    SetChaseTarget(goal, true);
}

void CameraDolly::SetFocusOverride(const Level::CameraZone& zone)
{
    m_focusOverride = zone.m_focus;
    m_middle = (zone.m_area.m_min + zone.m_area.m_max) / 2;
}

void CameraDolly::SnapToTarget()
{
    const Vector3 place = m_targetObject ? m_targetObject->Position() : Vector3();
    GetTransform().SetPosition(place);
    m_swivelHeightDelta = HeightChangeTime;
    UpdateHeights();
    if (m_isFocusing)
        Focus(place);
    GetTransform().SetLocalRotation(m_targRotation);
    m_turnSpeed = 0;
    m_currTrackPosition = place;
    m_camera->GetTransform().SetLocalRotation(Offset());
    LookAtTarget();
    m_aside = FindAside();
    m_shift = FindShift();
    PlaceCamera();
}

// At the hole itself it stays as it is.
void CameraDolly::Focus(const Vector3& from)
{
    if (!m_goalObject || Length(OnGround(m_goalObject->Position() - from)) <= 0.1F)
        return;
    const Vector3 way = OnGround(m_focusOverride.value_or(m_goalObject->Position()) - from);
    if (Length(way) > 0.1F)
        m_targRotation = LookRotation(way);
}

void CameraDolly::OnStageChanged(GameManager::Stage stage)
{
    using enum GameManager::Stage;
    const bool isPlaying = stage == Countdown || stage == PlayerHittingBall;
    // While the others load, there is the way ahead to look at.
    SetOffsetState(isPlaying || stage == WaitingForPlayers ? OffsetState::Default : OffsetState::Spectating);
    SetHeightState(isPlaying ? HeightState::Default : HeightState::Introduction);
}

void CameraDolly::Celebrate()
{
    m_celebrationTime = CelebrationTime;
    RestartBlend();
}

// ---- Each frame ----------------------------------------------------------------------------------------------------

void CameraDolly::OnLateUpdate()
{
    FitFieldOfView(); // A phone may be unfolded at any time.
    if (!m_targetObject || m_orbitState == OrbitState::None)
        return;
    const float seconds = Clock::Current().DeltaTime();
    const auto part = [seconds](float hardness) { return std::clamp(seconds * hardness, 0.0F, 1.0F); };
    m_timeAtTarget += seconds;
    const float smoothing = part(std::min(m_timeAtTarget / GlideTime, 1.0F) / (1 - LookAtTargetFirmness));
    const Vector3 target = m_targetObject->Position();
    if (m_isFocusing)
        Focus(target);

    Transform& rig = GetTransform();
    rig.SetPosition(Lerp(rig.Position(), target, smoothing));
    const bool wasCelebrating = m_celebrationTime > 0;
    m_celebrationTime = std::max(m_celebrationTime - seconds, 0.0F);
    if (m_heightState == HeightState::Default || (wasCelebrating && m_celebrationTime <= 0))
        RestartBlend();
    if (m_swivelHeightDelta < HeightChangeTime)
    {
        m_swivelHeightDelta = std::min(m_swivelHeightDelta + seconds, HeightChangeTime);
        UpdateHeights();
    }
    Turn(seconds);
    m_currTrackPosition = Lerp(m_currTrackPosition, target, smoothing);
    LookAtTarget();
    Transform& camera = m_camera->GetTransform();
    camera.SetLocalRotation(Slerp(camera.LocalRotation(), Offset(), part(OffsetHardness)));
    m_aside = Lerp(m_aside, FindAside(), part(AsideHardness));
    const bool isIntroducing = m_orbitState == OrbitState::Introduction;
    m_shift = Lerp(m_shift, FindShift(), isIntroducing ? 1 : part(ShiftHardness));
    PlaceCamera();
}

// A finger has the camera follow at once.
void CameraDolly::Turn(float seconds)
{
    Transform& rig = GetTransform();
    const float left = AngleBetween(rig.LocalRotation(), m_targRotation);
    float turn = left * std::min(seconds * GetOrbitHardness(), 1.0F);
    if (m_orbitState != OrbitState::Player)
        turn = std::min(turn, std::min(m_turnSpeed + TurnPickup * seconds, FastestTurn) * seconds);
    m_turnSpeed = seconds > 0 ? turn / seconds : 0;
    rig.SetLocalRotation(Slerp(rig.LocalRotation(), m_targRotation, left > 0 ? turn / left : 1));
}

void CameraDolly::LookAtTarget()
{
    m_swivel->SetLocalPosition({0, m_current.m_height, -Behind});
    m_swivel->SetRotation(LookRotation(m_currTrackPosition - m_swivel->Position()));
}

void CameraDolly::PlaceCamera()
{
    Transform& camera = m_camera->GetTransform();
    camera.SetLocalPosition(camera.LocalRotation() * m_shift);
}

// To have both the ball and the hole in the picture. Who turns the camera sees to that themselves.
Vector3 CameraDolly::FindShift() const
{
    if (!m_goalObject || m_celebrationTime > 0)
        return {m_aside, 0, 0};
    const Vector2 size = m_camera->PixelSize();
    const float height = std::tan(m_camera->m_fieldOfView / 360 * std::numbers::pi_v<float>);
    const float width = height * size.x / size.y;
    const Quaternion toCamera = Inverse(m_camera->GetTransform().Rotation());
    const auto put = [&](const Vector3& place, const Frame& frame)
    {
        const Vector3 seen = toCamera * (place - m_swivel->Position());
        return std::pair(
            Framed{seen.x, seen.z, frame.m_least.x * width, frame.m_most.x * width},
            Framed{seen.y, seen.z, frame.m_least.y * height, frame.m_most.y * height});
    };
    // While it still looks at the hole, the player's ball is yet to come. Later on, others may have pushed that away.
    const bool isBallComing = m_orbitState == OrbitState::Introduction && m_targetObject.Get() == m_goalObject.Get();
    const auto [ballX, ballY] = put(isBallComing ? m_start : m_targetObject->Position(), FrameOfBall);
    const auto [holeX, holeY] = put(m_goalObject->Position(), FrameOfHoleFor(size.x / size.y));
    const float back =
        m_isFocusing ? std::min(std::max(DrawBack(ballX, holeX), DrawBack(ballY, holeY)), FurthestBack) : -m_shift.z;
    Vector3 shift{m_aside, -back * ballY.m_place / ballY.m_distance, -back}; // The ball stays as high in the picture.
    if (m_isFocusing)
    {
        shift.x = MoveAside(holeX, back, shift.x);
        shift.y = MoveAside(holeY, back, shift.y);
    }
    return {MoveAside(ballX, back, shift.x), MoveAside(ballY, back, shift.y), -back};
}

// A ball at a wall would hide half of the course beyond the screen.
float CameraDolly::FindAside() const
{
    if (m_celebrationTime > 0)
        return 0;
    const Vector3 toMiddle = Inverse(GetTransform().Rotation()) * (m_middle - GetTransform().Position());
    return std::clamp(AsidePart * toMiddle.x, -FurthestAside, FurthestAside);
}

Quaternion CameraDolly::Offset() const
{
    if (m_celebrationTime > 0)
        return FromEuler(CelebrationOffset);
    switch (m_offsetState)
    {
    case OffsetState::None:
        return {};
    case OffsetState::Default:
        return FromEuler(DefaultOffset);
    case OffsetState::Spectating:
        return FromEuler(SpectatingOffset);
    }
    return {};
}

// ---- Height and field of view --------------------------------------------------------------------------------------

void CameraDolly::SetHeightState(HeightState state)
{
    if (std::exchange(m_heightState, state) != state)
        RestartBlend();
}

void CameraDolly::RestartBlend()
{
    m_swivelHeightDelta = 0;
    m_old = m_current;
}

void CameraDolly::UpdateHeights()
{
    const float t = std::sin(m_swivelHeightDelta / HeightChangeTime * std::numbers::pi_v<float> / 2);
    m_current = {
        Lerp(m_old.m_height, GetSwivelHeight(), t),
        Lerp(m_old.m_fieldOfView, GetCameraFOV(), t),
    };
    FitFieldOfView();
}

void CameraDolly::FitFieldOfView() const
{
    m_camera->m_fieldOfView = FieldOfViewFor(*m_camera, m_current.m_fieldOfView, NarrowestShape);
}

// From 0 to 1. A wall in the way makes for a long one, of which the player wants to see all.
float CameraDolly::HowFar() const
{
    const Vector3 from = GetTransform().Position();
    const Vector3 way = OnGround(m_goalObject->Position() - from);
    const float distance = Length(way);
    const Vector3 eye{from.x, PhysicsWorld::BallRadius, from.z};
    if (distance > 0.1F && m_level->m_collision->RayCast(eye, way / distance, distance, 1U << int(LevelObject::Wall)))
        return 1;
    return std::clamp((distance - NearHole) / (FarFromHole - NearHole), 0.0F, 1.0F);
}

float CameraDolly::GetSwivelHeight() const
{
    if (m_celebrationTime > 0)
        return CelebrationHeight;
    if (m_heightState == HeightState::Introduction || !m_goalObject)
        return IntroductionHeight;
    return Lerp(LowestHeight, HighestHeight, HowFar());
}

float CameraDolly::GetCameraFOV() const
{
    if (m_celebrationTime > 0)
        return CelebrationView;
    if (m_heightState == HeightState::Introduction || !m_goalObject)
        return IntroductionView;
    return Lerp(NarrowestView, WidestView, HowFar());
}

// ---- Turning -------------------------------------------------------------------------------------------------------

float CameraDolly::GetOrbitHardness() const
{
    switch (m_orbitState)
    {
    case OrbitState::Tracker:
        return TrackerHardness.Evaluate(m_goalObject ? HowFar() : 1);
    case OrbitState::Introduction:
        return IntroductionHardness;
    default:
        return PlayerHardness;
    }
}

void CameraDolly::RotateAroundY(float degrees)
{
    m_targRotation = AngleAxis(degrees, Vector3::Up) * m_targRotation;
}

void CameraDolly::CancelRotation()
{
    m_targRotation = GetTransform().LocalRotation();
}

} // namespace Game
