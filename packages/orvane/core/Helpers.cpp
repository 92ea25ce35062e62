#include "packages/orvane/core/Helpers.h"

#include "engine/json/JsonValue.h"
#include "packages/core/logging/Log.h"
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

} // namespace

void LogResponse(const Engine::JsonDictionary& responseData)
{
    ResponseWriter writer;
    writer(responseData);
    Core::Log::Info(LogID::ORVANE, writer.m_text);
}

} // namespace Orvane::Helpers
