#pragma once

#include "game/screens/flow/RIROPopup.h"

namespace Game
{

// The screen between matches.
class MainMenuPopup : public RIROPopup
{
public:
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For buttons.
    void OnPlayButtonPressed();

    static void Describe(Engine::TypeBuilder<MainMenuPopup>& type);
};

class QuitPopup : public RIROPopup
{
public:
    // For buttons.
    void OnQuitButtonPressed();

    static void Describe(Engine::TypeBuilder<QuitPopup>& type);
};

} // namespace Game
