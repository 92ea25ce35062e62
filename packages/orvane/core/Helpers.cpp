#include "packages/orvane/core/Helpers.h"

#include "engine/json/JSON.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/StringUtils.h"
#include "packages/orvane/core/LogID.h"

namespace Orvane::Helpers
{

namespace
{

class ResponseWriter
{
public:
    void operator()(std::nullptr_t) { m_text += "null\n"; }
    void operator()(const auto& value) { Engine::AppendFormat(m_text, "{0}\n", value); }
    void operator()(const Engine::JsonList& list)
    {
        Open();
        for (const Engine::JsonValue& item : list)
            item.Visit(*this);
        Close();
    }
    void operator()(const Engine::JsonDictionary& dictionary)
    {
        Open();
        for (const auto& [key, value] : dictionary)
        {
            Engine::AppendFormat(m_text, "{0}{1}: ", Indent(), key);
            if (value.Kind() >= Engine::JsonKind::List)
                m_text += '\n';
            value.Visit(*this);
        }
        Close();
    }

    std::string m_text;

private:
    std::string Indent() const { return std::string(m_level, '\t'); }
    void Open()
    {
        m_text += Indent() + "{\n";
        ++m_level;
    }
    void Close()
    {
        --m_level;
        m_text += Indent() + "}\n";
    }

    std::size_t m_level = 0;
};

bool IsCredential(std::string_view name)
{
    const std::string key = Core::StringUtils::ToLower(name);
    return key.ends_with("token") || key == "session_id" || key == "salt" || key == "signature";
}

Engine::JsonValue HideCredentials(Engine::JsonValue data)
{
    if (auto* list = data.As<Engine::JsonList>())
        for (Engine::JsonValue& item : *list)
            item = HideCredentials(std::move(item));
    else if (auto* dictionary = data.As<Engine::JsonDictionary>())
    {
        Engine::JsonDictionary shown;
        for (const auto& [key, value] : *dictionary)
            shown[key] = IsCredential(key) ? Engine::JsonValue("***") : HideCredentials(value);
        return shown;
    }
    return data;
}

} // namespace

std::vector<const Engine::JsonDictionary*> ObjectsIn(const Engine::JsonList* list)
{
    std::vector<const Engine::JsonDictionary*> objects;
    if (list)
        for (const Engine::JsonValue& item : *list)
            if (const auto* object = item.As<Engine::JsonDictionary>())
                objects.push_back(object);
    return objects;
}

std::string ToLogText(const Engine::JsonValue& data)
{
    return Engine::JSON::Serialise(HideCredentials(data), {.m_disableCharacterReEncoding = true});
}

void LogResponse(const Engine::JsonDictionary& responseData)
{
    ResponseWriter writer;
    HideCredentials(responseData).Visit(writer);
    Core::Log::Info(LogID::ORVANE, writer.m_text);
}

} // namespace Orvane::Helpers
