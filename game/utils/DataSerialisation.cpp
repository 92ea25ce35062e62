#include "game/utils/DataSerialisation.h"

namespace Game
{

Engine::JsonValue DataSerialisation::Deserialise(std::string_view json)
{
    try
    {
        return Engine::JSON::Deserialise(json);
    }
    catch (const Engine::FormatError&)
    {
        return {};
    }
}

} // namespace Game
