#pragma once

#include "game/stage/DebugDrawer.h"
#include "game/start/GameManagers.h"
#include "packages/ui/text/SmartText.h"

#include <optional>

namespace Game
{

// Writes over a running match where it stands, and whom it waits for. Draws where each ball is going, and where it
// returns to from the water.
class MatchOverlay : public Engine::Component
{
public:
    std::optional<GameManagers> m_game; // Before it is switched on.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<MatchOverlay>& type);

private:
    std::string TellState() const;
    std::string TellWaitingFor() const;
    void DrawBalls() const;

    Engine::Ref<UI::SmartText> m_text;
    Engine::Ref<DebugDrawer> m_drawer;
};

} // namespace Game
