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

    // Hands on what the function returns, if anything, once the change is on the disk.
    template<class F>
    auto Change(F&& change)
    {
        using Result = std::invoke_result_t<F, T&>;
        if constexpr (std::is_void_v<Result>)
            m_file.Change(
                [&](Engine::JsonValue& content)
                {
                    T record = Engine::FromJson<T>(content);
                    change(record);
                    content = Engine::ToJson(record);
                });
        else
        {
            Result result;
            Change([&](T& record) { result = change(record); });
            return result;
        }
    }

private:
    KeptFile m_file;
};

// Values in such a file whose names are up to those who write them.
class KeptValues
{
public:
    explicit KeptValues(std::filesystem::path path) : m_file(std::move(path)) {}

    template<class T>
    T Read(std::string_view name, T otherwise = {}) const
    {
        const Engine::JsonValue content = m_file.Read();
        const auto* values = content.As<Engine::JsonDictionary>();
        return values ? values->Get<T>(name, std::move(otherwise)) : otherwise;
    }
    // Others stay as they are.
    void Write(const Engine::JsonDictionary& values);

private:
    KeptFile m_file;
};

// For what is kept under a name of its own, also when another phone does so at the same moment.
std::string MakeUnique(int digits);

} // namespace Phones
