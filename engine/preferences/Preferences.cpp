#include "engine/preferences/Preferences.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/files/SafeFile.h"
#include "engine/json/JSON.h"
#include "engine/text/Utf16.h"

#include <fstream>
#include <sstream>

namespace Engine
{

namespace
{

const ApplicationState<Preferences> s_preferences;

// Halves of surrogate pairs have no place in the file; they must not keep all the rest out of it.
std::string ForFile(std::string_view value)
{
    std::string text;
    while (!value.empty())
    {
        const char32_t character = TakeCodePoint(value);
        AppendUtf8(text, IsSurrogate(character) ? U'\uFFFD' : character);
    }
    return text;
}

} // namespace

Preferences& Preferences::Current()
{
    return *s_preferences;
}

Preferences::Preferences()
{
    const std::filesystem::path& folder = Device::Current().m_persistentFolder;
    if (folder.empty())
        return;
    m_file = folder / "preferences.json";
    Read();
}

void Preferences::SetString(std::string_view key, std::string_view value)
{
    Set(key, ForFile(value));
}

void Preferences::SetStrings(const std::map<std::string, std::string, std::less<>>& values)
{
    for (const auto& [key, value] : values)
        m_values[key] = ForFile(value);
    Write();
}

void Preferences::Set(std::string_view key, JsonValue value)
{
    JsonValue& stored = m_values[std::string(key)];
    if (stored == value)
        return;
    stored = std::move(value);
    Write();
}

void Preferences::SetInts(const std::map<std::string, int, std::less<>>& values)
{
    for (const auto& [key, value] : values)
        m_values[key] = value;
    Write();
}

void Preferences::DeleteKey(std::string_view key)
{
    if (m_values.Remove(key))
        Write();
}

void Preferences::DeleteAll()
{
    m_values.Clear();
    Write();
}

void Preferences::Read()
{
    std::ifstream file(m_file);
    if (!file)
        return;
    std::stringstream text;
    text << file.rdbuf();
    JsonValue values;
    try
    {
        values = JSON::Parse(text.view());
    }
    catch (const JsonError&)
    {
    }
    if (auto* read = values.As<JsonDictionary>())
        m_values = std::move(*read);
    else
        Console::Current().Error("The preferences can't be read and start anew");
}

void Preferences::Flush()
{
    if (m_hasFailed)
        Write();
}

void Preferences::Write()
{
    if (m_file.empty())
        return;
    const std::string text = JSON::Serialise(m_values, {.m_applyFormatting = true}) + '\n';
    try
    {
        WriteFileSafely(m_file, std::as_bytes(std::span(text)));
        m_hasFailed = false;
    }
    catch (const std::system_error& error)
    {
        m_hasFailed = true;
        Console::Current().Error(std::string("The preferences can't be written: ") + error.what());
    }
}

} // namespace Engine
