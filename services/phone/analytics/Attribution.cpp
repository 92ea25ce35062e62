#include "services/phone/analytics/Attribution.h"

#include "engine/json/JSON.h"
#include "engine/random/Random.h"
#include "services/phone/Phone.h"

namespace Phones
{

using Engine::JsonDictionary;

Attribution::Attribution(Phone& phone, std::filesystem::path file) : m_phone(phone), m_recorder(std::move(file))
{
    m_phone.m_answers[Question::Attribution].m_seconds = 1;
}

void Attribution::Start(Receiver receiver)
{
    m_phone.m_answers.Give(
        Question::Attribution,
        [receiver = std::move(receiver)](bool works)
        {
            if (works)
                receiver("onConversionDataSuccess", R"({"media_source":"organic","campaign":"none"})");
            else
                receiver("onConversionDataFail", "The service can't be reached");
        });
}

std::string Attribution::AttributionId() const
{
    static const std::string Key = "AttributionId";
    std::string id;
    m_phone.m_preferences.Change(
        [&](Engine::JsonValue& content)
        {
            if (content.IsNull())
                content = JsonDictionary();
            auto& texts = *content.As<JsonDictionary>();
            id = texts.Get<std::string>(Key);
            Engine::Random random;
            while (id.size() < 32)
                id += "0123456789abcdef"[random.Range(0, 16)];
            texts[Key] = id;
        });
    return id;
}

void Attribution::SendEvent(const std::string& name, const Values& values)
{
    JsonDictionary line{{"event", name}};
    if (m_consent.m_dataUsage)
        line["device"] = AttributionId();
    line["values"] = values;
    m_recorder.Write(Engine::JSON::Serialise(line));
}

} // namespace Phones
