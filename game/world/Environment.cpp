#include "game/world/Environment.h"

#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<EnvironmentShape> s_shape;
const Engine::RegisteredType<Environment> s_environment;
} // namespace

void Environment::ToggleLevel(std::string_view shapeType)
{
    bool isFound = false;
    for (const EnvironmentShape* shape : GetGameObject().GetComponentsInChildren<EnvironmentShape>(true))
    {
        const bool isWanted = shape->Name() == shapeType;
        shape->GetGameObject().SetActive(isWanted);
        isFound |= isWanted;
    }
    if (!isFound)
        Engine::Console::Current().Error(
            Engine::Format("Could not find shapetype {0} for environment type {1}", shapeType, Name()));
}

} // namespace Game
