/*
 * Loads a built-in JSON file and insists that the reader understood all of it. LoadContentFile
 * parses the text, hands it to the caller's reader, and walks through the file and the reader's
 * answer side by side. Faults found on the way go through Fail, with a place that grows from the
 * path by field names and indices, such as "path[2].weight".
 */
#include "game/data/ContentFile.h"

#include "engine/json/JSON.h"
#include "engine/scenes/Assets.h"
#include "game/data/BalancingRow.h"

namespace Game
{

namespace
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;

// Being noreturn, it lets ReadFile end in a catch block without a return.
[[noreturn]] void Fail(const std::string& place, std::string_view reason)
{
    throw ContentError(place + ": " + std::string(reason));
}

JsonValue ReadFile(const std::string& path)
{
    const std::optional<std::string> text = Engine::Assets::Current().Source()->Read(path);
    if (!text)
        Fail(path, "there is no such file");
    try
    {
        return Engine::JSON::Parse(*text);
    }
    catch (const Engine::JsonError& error)
    {
        Fail(path, error.what());
    }
}

// Declared ahead because the overloads for dictionaries and lists call it for their items, and it
// calls them.
void Compare(const std::string& place, const JsonValue& written, const JsonValue& understood);

void Compare(const std::string& place, const JsonDictionary& written, const JsonDictionary& understood)
{
    for (const auto& [key, value] : written)
    {
        const JsonValue* known = understood.Find(key);
        if (!known)
            Fail(place + "." + key, "the field is unknown");
        Compare(place + "." + key, value, *known);
    }
    // The other direction finds fields that the reader wrote but the file lacks, for which a
    // default would otherwise slip in. The version keys may be absent, since BalancingRow has
    // defaults for them.
    for (const auto& [key, value] : understood)
    {
        if (!written.ContainsKey(key) && !BalancingRow::IsVersionKey(key))
            Fail(place + "." + key, "the field is missing");
    }
}

void Compare(const std::string& place, const JsonList& written, const JsonList& understood)
{
    // The loop below indexes both lists, so their sizes must agree first.
    if (written.size() != understood.size())
        Fail(place, "some items can't be used");
    for (std::size_t i = 0; i < written.size(); ++i)
        Compare(Engine::Format("{0}[{1}]", place, i), written[i], understood[i]);
}

void Compare(const std::string& place, const JsonValue& written, const JsonValue& understood)
{
    const auto* fields = written.As<JsonDictionary>();
    const auto* understoodFields = understood.As<JsonDictionary>();
    const auto* list = written.As<JsonList>();
    const auto* understoodList = understood.As<JsonList>();
    // What is neither a pair of dictionaries nor a pair of lists must be equal. Numbers may also
    // be equal as floats, because a decimal that went through a float field can come back slightly
    // changed.
    if (fields && understoodFields)
        Compare(place, *fields, *understoodFields);
    else if (list && understoodList)
        Compare(place, *list, *understoodList);
    else if (written != understood && (!written.As<float>() || written.As<float>() != understood.As<float>()))
        Fail(place, "the value can't be used");
}

} // namespace

void LoadContentFile(const std::string& path, const std::function<JsonValue(const JsonValue& data)>& read)
{
    const JsonValue data = ReadFile(path);
    JsonValue understood;
    try
    {
        understood = read(data);
    }
    catch (const std::exception& error)
    {
        Fail(path, error.what());
    }
    // This stays outside the try block: its errors already carry their place, and catching them
    // there would put the path in front twice.
    Compare(path, data, understood);
}

} // namespace Game
