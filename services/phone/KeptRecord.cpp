/*
 * Keeps JSON in a file that is read whole for each look and written whole for each change. Change
 * locks the file's folder before it reads, so that no other phone's change can fall between
 * reading and writing and be lost. KeptValues merges its names into the file's dictionary by the
 * same way.
 */
#include "services/phone/KeptRecord.h"

#include "engine/files/FolderLock.h"
#include "engine/files/SafeFile.h"
#include "engine/random/Random.h"

#include <fstream>

namespace Phones
{

Engine::JsonValue KeptFile::Read() const
{
    // With a path, m_inMemory is null unless the last write failed; then it holds the newer
    // content and goes before the file.
    if (m_path.empty() || !m_inMemory.IsNull())
        return m_inMemory;
    std::ifstream file(m_path);
    if (!file)
        return {};
    try
    {
        return Engine::JSON::Parse(std::string(std::istreambuf_iterator<char>(file), {}));
    }
    catch (const Engine::JsonError& error)
    {
        throw Engine::JsonError(m_path.string() + ": " + error.what());
    }
}

void KeptFile::Change(const std::function<void(Engine::JsonValue& content)>& change)
{
    if (m_path.empty())
        return change(m_inMemory);
    std::filesystem::create_directories(m_path.parent_path());
    const Engine::FolderLock lock(m_path.parent_path());
    Engine::JsonValue content = Read();
    change(content);
    const std::string text =
        Engine::JSON::Serialise(content, {.m_applyFormatting = true, .m_disableCharacterReEncoding = true});
    // Read has already taken this in above. It has to be null once the file is written, or Read
    // would not turn to the file again.
    m_inMemory = {};
    try
    {
        Engine::WriteFileSafely(m_path, std::as_bytes(std::span(text)));
    }
    catch (const std::system_error&) // The disk is full. A phone has room of its own, which no application fills.
    {
        m_inMemory = std::move(content);
    }
}

void KeptValues::Write(const Engine::JsonDictionary& values)
{
    m_file.Change(
        [&values](Engine::JsonValue& content)
        {
            if (content.IsNull())
                content = Engine::JsonDictionary();
            for (const auto& [name, value] : values)
                (*content.As<Engine::JsonDictionary>())[name] = value;
        });
}

std::string MakeUnique(int digits)
{
    Engine::Random random;
    std::string text;
    for (int i = 0; i < digits; ++i)
        text += "0123456789abcdef"[random.Range(0, 16)];
    return text;
}

} // namespace Phones
