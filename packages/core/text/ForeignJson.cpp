/*
 * Parses JSON and turns the parser's FormatError into a default-made value; other exceptions pass
 * through.
 */
#include "packages/core/text/ForeignJson.h"

#include "engine/json/JSON.h"

namespace Core
{

Engine::JsonValue ReadForeignJson(std::string_view text)
{
    try
    {
        return Engine::JSON::Deserialise(text);
    }
    catch (const Engine::FormatError&)
    {
        return {};
    }
}

} // namespace Core
