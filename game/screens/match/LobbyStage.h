#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/RectTransform.h"
#include "game/screens/match/standings/Standings.h"
#include "game/stage/Backdrop.h"
#include "packages/ui/composites/AInformationComposite.h"

namespace Game
{

class BallBoostVisualsComponent;
struct Level;

// Where players wait: at the start of the match's first course. Whoever comes drops in there as their ball, and the
// screen's places for players stay with the balls.
class LobbyStage : public Backdrop, public UI::IInformationView<Standings>
{
public:
    // Once. Ends when the course is there. The game has to outlive it.
    Engine::Task<> Open(const ScreenServices& game);
    void Show(const Standings& standings) override;

    void OnLateUpdate() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<LobbyStage>& type);

private:
    struct Seat
    {
        Engine::Vector3 m_place;
        Engine::Transform* m_ball;
        BallBoostVisualsComponent* m_visuals;
        PlayerId m_player{};
        std::optional<std::int32_t> m_ballId{}; // The one that it looks like.
        Engine::Tween m_drop{};
    };

    using Backdrop::Show;
    void AddSeats(const Level& level);
    void PlaceCamera() const;
    void SetPlayer(Seat& seat, PlayerId player) const;

    Engine::Ref<Engine::Transform> m_places; // Those of the screen are its children.

    const ScreenServices* m_game = nullptr;
    Engine::Vector3 m_forward; // From the starts, and the middle of these.
    Engine::Vector3 m_middle;
    std::vector<Engine::RectTransform*> m_shownPlaces; // In the order of the standings.
    std::vector<Seat> m_seats;                         // By player slot.
    std::vector<std::size_t> m_seatOfPlace;            // Free places have what is left.
};

} // namespace Game
