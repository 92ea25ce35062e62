#include "tools/balancing/editor/BalancingFile.h"

#include "engine/json/JSON.h"
#include "game/data/BalancingRow.h"

#include <fstream>
#include <map>
#include <sstream>

namespace Tools
{

using Engine::JsonDictionary;
using Engine::JsonList;
using Engine::JsonValue;
using Game::BalancingRow;

namespace
{

JsonList ReadSettings(const JsonList& entries)
{
    JsonList rows;
    for (const JsonValue& entry : entries)
    {
        const auto& fields = *entry.As<JsonDictionary>();
        for (const JsonValue& group : fields.Get<JsonList>("ab_versions"))
        {
            JsonDictionary row = group.As<JsonDictionary>()->Get<JsonDictionary>("balancing_settings");
            row[std::string(BalancingRow::MIN_CLIENT_VERSION_KEY)] = fields.Get<std::string>("client_version");
            row[std::string(BalancingRow::AB_VERSION_KEY)] = group.As<JsonDictionary>()->Get<std::string>("ab_version");
            rows.push_back(std::move(row));
        }
    }
    return rows;
}

std::string Write(const JsonValue& value)
{
    return Engine::JSON::Serialise(value, {.m_disableCharacterReEncoding = true});
}

// "ID": "coin_chest_1", "Type": "Bronze"; a list within has a line for each item.
std::string WriteFields(const JsonDictionary& fields)
{
    std::string text;
    for (const auto& [key, value] : fields)
    {
        text += (text.empty() ? "" : ", ") + Write(key) + ": ";
        const auto* list = value.As<JsonList>();
        if (!list || list->empty())
        {
            text += Write(value);
            continue;
        }
        for (const JsonValue& item : *list)
            text += (&item == list->data() ? "[\n        {" : ",\n        {") +
                    WriteFields(*item.As<JsonDictionary>()) + "}";
        text += "\n    ]";
    }
    return text;
}

std::string WriteTable(const JsonList& rows)
{
    std::string text = "[\n";
    for (const JsonValue& row : rows)
        text += "    {" + WriteFields(*row.As<JsonDictionary>()) + (&row == &rows.back() ? "}\n" : "},\n");
    return text + "]\n";
}

std::string WriteSettings(const JsonList& rows)
{
    std::string text;
    std::string lastVersion;
    for (const JsonValue& row : rows)
    {
        const auto& fields = *row.As<JsonDictionary>();
        const std::string version = fields.Get<std::string>(BalancingRow::MIN_CLIENT_VERSION_KEY);
        if (version != lastVersion)
            text += (text.empty() ? "[" : "]}, ") + ("{\"client_version\": " + Write(version)) + ", \"ab_versions\": [";
        else
            text += ", ";
        lastVersion = version;
        const std::string group = fields.Get<std::string>(BalancingRow::AB_VERSION_KEY);
        text += "{\"ab_version\": " + Write(group) + ", \"balancing_settings\": {";
        const char* separator = "\n";
        for (const auto& [key, value] : fields)
        {
            if (BalancingRow::IsVersionKey(key))
                continue;
            text += separator + ("    " + Write(key)) + ": " + Write(value);
            separator = ",\n";
        }
        text += "\n}}";
    }
    return text + "]}]\n";
}

// What tells a line from others when its values change: the field, or a row's first value.
std::string FindName(const std::string& line)
{
    const std::size_t start = line.find_first_not_of(' ');
    return start == line.npos ? "" : line.substr(start, line.find(line[start] == '{' ? ',' : ':') - start);
}

std::map<std::string, std::string> FindComments(std::string_view text)
{
    std::map<std::string, std::string> comments;
    std::istringstream lines{std::string(text)};
    std::string comment;
    for (std::string line; std::getline(lines, line);)
    {
        const std::size_t start = line.find_first_not_of(' ');
        if (start == line.npos || line.compare(start, 2, "//") == 0)
            comment += line + "\n";
        else if (!comment.empty())
            comments.emplace(FindName(line), std::exchange(comment, {}));
    }
    return comments;
}

} // namespace

std::string ReadText(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error(path.string() + ": there is no such file");
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

JsonList ReadRows(const std::filesystem::path& path)
{
    const std::string text = ReadText(path);
    try
    {
        const JsonValue file = Engine::JSON::Parse(text);
        const auto& rows = *file.As<JsonList>();
        return path.stem() == "Settings" ? ReadSettings(rows) : rows;
    }
    catch (const Engine::JsonError& error)
    {
        throw std::runtime_error(path.string() + ": " + error.what());
    }
}

std::string LayOutRows(const JsonList& rows, bool areSettings, std::string_view oldText)
{
    std::map<std::string, std::string> comments = FindComments(oldText);
    std::istringstream lines(areSettings ? WriteSettings(rows) : WriteTable(rows));
    std::string text;
    for (std::string line; std::getline(lines, line);)
    {
        if (const auto comment = comments.extract(FindName(line)))
            text += comment.mapped();
        text += line + "\n";
    }
    return text;
}

} // namespace Tools
