#pragma once

#include "engine/objects/Component.h"

namespace Game
{

// Tells the player of a chest that the match has brought.
class ChestEarnedUI : public Engine::Component
{
public:
    void Show(bool canBeOpened); // In the menu: no other chest is being opened.
    void Hide();

    static void Describe(Engine::TypeBuilder<ChestEarnedUI>& type);

private:
    Engine::Ref<Engine::GameObject> m_openChestText;
};

} // namespace Game
