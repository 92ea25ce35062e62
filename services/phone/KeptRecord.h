#pragma once

#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"

#include <filesystem>

namespace Phones
{

// A file that people can read, and that several phones may change at the same time.
class KeptFile
{
public:
    // Without a path it stays in memory.
    explicit KeptFile(std::filesystem::path path) : m_path(std::move(path)) {}

    // Null as long as there is none.
    Engine::JsonValue Read() const;
    // Nobody else changes anything in the file's folder until the function has returned. What it raises leaves the file
    // as it was.
    void Change(const std::function<void(Engine::JsonValue& content)>& change);

private:
    std::filesystem::path m_path;
    Engine::JsonValue m_inMemory;
};

// A record that a phone keeps in such a file. It is read anew each time, since another phone may have changed it.
template<class T>
class KeptRecord
{
public:
    explicit KeptRecord(std::filesystem::path path) : m_file(std::move(path)) {}

    T Read() const { return Engine::FromJson<T>(m_file.Read()); }

    // Hands on what the function returns, once the change is on the disk.
    template<class F>
    auto Change(F&& change)
    {
        std::invoke_result_t<F, T&> result;
        m_file.Change(
            [&](Engine::JsonValue& content)
            {
                T record = Engine::FromJson<T>(content);
                result = change(record);
                content = Engine::ToJson(record);
            });
        return result;
    }

private:
    KeptFile m_file;
};

// For what is kept under a name of its own, also when another phone does so at the same moment.
std::string MakeUnique(int digits);

} // namespace Phones
