#pragma once

#include "services/phone/sheet/Sheet.h"

namespace Engine
{
class GameObject;
class Sprite;
} // namespace Engine

namespace Phones
{

// The objects that a sheet is seen by.
struct BuiltSheet
{
    Engine::GameObject& m_root;
    Engine::GameObject& m_surroundings;
    std::vector<Engine::GameObject*> m_buttons; // As the sheet lists them.
    Engine::Sprite* m_picture = nullptr;        // Made for this sheet alone.
};
BuiltSheet BuildSheet(const Sheet& sheet);

} // namespace Phones
