#pragma once

#include "engine/json/JsonValue.h"

#include <filesystem>

namespace Backend
{

// The game's content, as far as the back-end serves it.
class Content
{
public:
    explicit Content(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    // A list of records from the folder Backend/, each handed on in turn. What the reader throws becomes an error that
    // names the file and the record.
    void ForEach(const std::string& name, const std::function<void(const Engine::JsonDictionary& record)>& read) const;

    // One file, such as "Resources/Balancing/Chests.json". It may have comments.
    Engine::JsonValue Read(const std::filesystem::path& file) const;
    // The names of such files in one folder, without their ends. What editors leave there is none of them.
    std::vector<std::string> List(const std::filesystem::path& folder) const;

private:
    std::filesystem::path m_folder;
};

} // namespace Backend
