#pragma once

#include "game/start/GameManagers.h"
#include "packages/ui/text/SmartText.h"

#include <optional>

namespace Game
{

// Writes over a running match where it stands, and whom it waits for.
class MatchOverlay : public Engine::Component
{
public:
    std::optional<GameManagers> m_game; // Before it is switched on.

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<MatchOverlay>& type);

private:
    std::string TellState() const;
    std::string TellWaitingFor() const;

    Engine::Ref<UI::SmartText> m_text;
};

} // namespace Game
