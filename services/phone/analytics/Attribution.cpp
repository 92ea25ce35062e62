#include "services/phone/analytics/Attribution.h"

#include "engine/json/JSON.h"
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
    return m_phone.Identifier("attribution");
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
