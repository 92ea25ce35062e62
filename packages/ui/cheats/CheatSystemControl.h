#pragma once

#include "engine/device/Input.h"
#include "engine/objects/Component.h"

namespace UI
{

// Opens and closes the developers' menu on its object, with a key or by tapping quickly near the screen's upper edge.
// A phone's key to go back leads back within the menu.
class CheatSystemControl : public Engine::Component
{
public:
    static constexpr int ExecutionOrder = -31998; // Before the game, which has its own use for the key to go back.

    enum BitwiseModifier
    {
        Shift = 1,
        Ctrl = 2,
        Alt = 4
    };

    bool m_opensOnKeyPress = true;
    Engine::Key m_key = Engine::Key::Tab;
    int m_modifiers = 0; // Added up.
    bool m_opensOnMultiTap = true;
    int m_taps = 5;

    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<CheatSystemControl>& type);

private:
    bool IsKeyPressed() const;
    bool IsTapped();

    int m_tapCount = 0;
    double m_lastTap = 0;
};

} // namespace UI
