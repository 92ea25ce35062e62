#include "services/backend/server/Content.h"

#include "engine/json/JSON.h"

#include <algorithm>
#include <fstream>

namespace Backend
{

using Engine::JsonDictionary;
using Engine::JsonList;

Engine::JsonValue Content::Read(const std::filesystem::path& file) const
{
    std::ifstream stream(m_folder / file);
    if (!stream)
        throw std::runtime_error("There is no " + (m_folder / file).string());
    try
    {
        return Engine::JSON::Parse(std::string(std::istreambuf_iterator<char>(stream), {}));
    }
    catch (const Engine::JsonError& error)
    {
        throw std::runtime_error((m_folder / file).string() + ": " + error.what());
    }
}

void Content::ForEach(const std::string& name, const std::function<void(const JsonDictionary& record)>& read) const
{
    const std::string file = "Backend/" + name + ".json";
    const Engine::JsonValue content = Read(file);
    const auto* records = content.As<JsonList>();
    if (!records)
        throw std::runtime_error(file + " is no list");
    for (std::size_t i = 0; i < records->size(); ++i)
        try
        {
            const auto* record = (*records)[i].As<JsonDictionary>();
            if (!record)
                throw std::invalid_argument("this is no object");
            read(*record);
        }
        catch (const std::exception& error)
        {
            throw std::runtime_error(Engine::Format("{0}[{1}]: {2}", file, i, error.what()));
        }
}

std::vector<std::string> Content::List(const std::filesystem::path& folder) const
{
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(m_folder / folder))
        if (file.path().extension() == ".json" && !file.path().filename().string().starts_with('.'))
            names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}

} // namespace Backend
