#include "engine/preferences/Preferences.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"

#include <fstream>

#include <nlohmann/json.hpp>

namespace Engine
{

namespace
{
const ApplicationState<Preferences> s_preferences;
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

void Preferences::Set(std::string_view key, Value value)
{
    const auto [entry, isNew] = m_values.try_emplace(std::string(key));
    if (!isNew && entry->second == value)
        return;
    entry->second = std::move(value);
    Write();
}

void Preferences::DeleteKey(std::string_view key)
{
    if (m_values.erase(std::string(key)) > 0)
        Write();
}

void Preferences::DeleteAll()
{
    m_values.clear();
    Write();
}

void Preferences::Read()
{
    std::ifstream file(m_file);
    if (!file)
        return;
    const auto json = nlohmann::json::parse(file, nullptr, false);
    if (!json.is_object())
        return Console::Current().Error("The preferences can't be read and start anew");
    for (const auto& [key, value] : json.items())
    {
        if (value.is_number_integer())
            m_values[key] = value.get<int>();
        else if (value.is_number())
            m_values[key] = value.get<float>();
        else if (value.is_string())
            m_values[key] = value.get<std::string>();
    }
}

void Preferences::Write() const
{
    if (m_file.empty())
        return;
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [key, value] : m_values)
        std::visit([&](const auto& held) { json[key] = held; }, value);

    std::filesystem::create_directories(m_file.parent_path());
    std::filesystem::path written = m_file;
    written += ".tmp";
    std::ofstream file(written);
    // Halves of surrogate pairs have no place in the file; they must not keep all the rest out of it.
    file << json.dump(4, ' ', false, nlohmann::json::error_handler_t::replace) << '\n';
    file.close();
    if (!file)
        throw std::runtime_error("The preferences can't be written");
    std::filesystem::rename(written, m_file);
}

} // namespace Engine
