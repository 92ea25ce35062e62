#include "game/screens/match/LobbyStage.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Find.h"
#include "engine/objects/Values.h"
#include "game/followers/IMatchStage.h"
#include "game/interface/RIROFlowManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RIROPlayerManager.h"
#include "game/stage/BallBoostVisualsComponent.h"
#include "game/world/LevelGroup.h"
#include "packages/models/Shapes.h"

#include <algorithm>
#include <numbers>

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<LobbyStage> s_type;

constexpr std::size_t RowLength = 4;

// The starts stand in two rows across the way into the course, whatever their order.
Vector3 Forward(const Level& level)
{
    const Bounds starts = Models::Surround(level.m_startPositions);
    const Bounds course = Models::Surround(level.m_outline);
    const Vector3 size = starts.m_max - starts.m_min;
    const Vector3 way = course.m_min + course.m_max - starts.m_min - starts.m_max;
    return size.x < size.z ? Vector3{std::copysign(1.0F, way.x), 0, 0} : Vector3{0, 0, std::copysign(1.0F, way.z)};
}

Vector3 MiddleOfStarts(const Level& level)
{
    const Bounds starts = Models::Surround(level.m_startPositions);
    return (starts.m_min + starts.m_max) / 2;
}

// By player slot. The first to come stand in the middle of the row behind. The one before it leaves room for the names
// of the others.
std::array<Vector3, Level::StartCount> FindPlaces(const Level& level)
{
    constexpr float Gap = 1.4F;

    const Vector3 forward = Forward(level);
    const auto aheadOfMiddle = [&forward, middle = MiddleOfStarts(level)](const Vector3& start)
    { return Dot(start - middle, forward); };
    const auto fromMiddle = [middle = MiddleOfStarts(level)](const Vector3& start) { return Distance(start, middle); };

    std::array<Vector3, Level::StartCount> places = level.m_startPositions;
    std::ranges::stable_sort(places, {}, fromMiddle);
    std::ranges::stable_partition(places, [&](const Vector3& start) { return aheadOfMiddle(start) < 0; });
    for (std::size_t slot = RowLength; slot < places.size(); ++slot)
        places[slot] += Gap * forward;
    return places;
}

} // namespace

Task<> LobbyStage::Open(const ScreenServices& game)
{
    m_game = &game;
    game.m_stage.ShowBalls(false); // The match may begin below.
    const auto findCourse = []() -> const LevelNode*
    {
        const auto* level = FindObject<LevelGroup>();
        return level ? level->ActiveLevel() : nullptr;
    };
    while (!findCourse())
        co_await NextFrame();
    const Level& level = findCourse()->Record();
    AddSeats(level);
    m_forward = Forward(level);
    m_middle = MiddleOfStarts(level);
    OpenCamera();
    PlaceCamera();
    for (Transform* place : m_places->Children())
        m_shownPlaces.push_back(static_cast<RectTransform*>(place));
}

void LobbyStage::AddSeats(const Level& level)
{
    const Quaternion facing = LookRotation(Forward(level));
    const auto places = FindPlaces(level);
    for (const Ball& ball : m_game->m_simulation.GetMatch().Balls())
    {
        Transform& object = GameObject::Create("Ball", &GetTransform()).GetTransform();
        object.SetRotation(facing);
        auto& visuals = object.GetGameObject().AddComponent<BallBoostVisualsComponent>();
        visuals.Setup(ball.BallIndex(), m_game->m_visuals);
        object.GetGameObject().SetActive(false);
        m_seats.push_back({places.at(m_seats.size()), &object, &visuals});
    }
}

// Behind the players, who stand in two rows. It sees a row's width on every screen.
void LobbyStage::PlaceCamera() const
{
    constexpr float Distance = 26;
    constexpr float Steepness = 40; // In degrees.
    constexpr float HalfWidth = 0.25F;
    constexpr float LeastHalfHeight = 0.36F;

    const Vector2 screen = m_camera->PixelSize();
    const float halfHeight = std::max(HalfWidth * screen.y / screen.x, LeastHalfHeight);
    m_camera->m_fieldOfView = 2 * std::atan(halfHeight) * 180 / std::numbers::pi_v<float>;

    // It looks ahead of the rows' middle, but less on short screens, where the emotes would cover names.
    const float ahead = std::min(16 * halfHeight - 4.5F, 4.2F);
    const Vector3 centre = m_middle + ahead * m_forward;
    const Quaternion turn = LookRotation(m_forward) * AngleAxis(Steepness, Vector3::Right);
    m_camera->GetTransform().SetRotation(turn);
    m_camera->GetTransform().SetPosition(centre - Distance * (turn * Vector3::Forward));
}

// ---- Players -------------------------------------------------------------------------------------------------------

void LobbyStage::Show(const Standings& standings)
{
    std::vector<PlayerId> players(m_seats.size());
    m_seatOfPlace.clear();
    for (const Standing& entry : standings.m_entries)
    {
        m_seatOfPlace.push_back(std::size_t(entry.m_playerIndex));
        players.at(m_seatOfPlace.back()) = entry.m_orvaneId;
    }
    for (std::size_t i = 0; i < m_seats.size(); ++i)
    {
        SetPlayer(m_seats[i], players[i]);
        if (players[i].IsNone())
            m_seatOfPlace.push_back(i);
    }
}

void LobbyStage::SetPlayer(Seat& seat, PlayerId player) const
{
    constexpr float Height = 16;
    constexpr float Seconds = 0.9F;

    const RIROPlayer* known = m_game->m_players.GetPlayerByID(player);
    if (known && std::exchange(seat.m_ballId, known->m_ballId) != known->m_ballId)
        seat.m_visuals->RefreshVisuals(*known).Forget();
    if (std::exchange(seat.m_player, player) == player)
        return;
    seat.m_drop.Kill();
    seat.m_ball->GetGameObject().SetActive(!player.IsNone());
    if (player.IsNone())
        return;
    const Vector3 rest = seat.m_place + PhysicsWorld::BallRadius * Vector3::Up;
    seat.m_ball->SetPosition(rest + Height * Vector3::Up);
    seat.m_drop =
        Tween::To(*seat.m_ball, &Transform::Position, &Transform::SetPosition, rest, Seconds).SetEase(Ease::OutBounce);
}

void LobbyStage::OnLateUpdate()
{
    if (!m_camera)
        return;
    PlaceCamera(); // A phone may be unfolded at any time.
    const Vector2 size = static_cast<const RectTransform&>(*m_places).Size();
    for (std::size_t i = 0; i < m_seatOfPlace.size(); ++i)
    {
        const Vector3 seen = m_camera->WorldToViewportPoint(m_seats[m_seatOfPlace[i]].m_place);
        m_shownPlaces[i]->SetAnchoredPosition({(seen.x - 0.5F) * size.x, (seen.y - 0.5F) * size.y});
    }
}

void LobbyStage::OnDestroy()
{
    for (Seat& seat : m_seats)
        seat.m_drop.Kill();
    if (m_game)
        m_game->m_stage.ShowBalls(true);
    Backdrop::OnDestroy();
}

void LobbyStage::Describe(TypeBuilder<LobbyStage>& type)
{
    type.Base<Component>();
    type.Fields<&LobbyStage::m_places>();
}

} // namespace Game
