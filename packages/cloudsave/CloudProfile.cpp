#include "packages/cloudsave/CloudProfile.h"

#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/LogID.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/Base64.h"

namespace CloudSave
{

using Core::Log;
using Engine::JsonDictionary;

namespace
{

std::vector<std::uint8_t> ReadSaveData(const std::string& text)
{
    const std::string bytes = Core::FromBase64(text);
    std::vector<std::uint8_t> data(bytes.begin(), bytes.end());
    if (data.empty() || Core::KeyValueSave::IsSound(Core::KeyValueSaveMemoryStream("cloud save", data)))
        return data;
    throw std::invalid_argument("Its data is damaged");
}

} // namespace

CloudProfile CloudProfile::FromGame(const ICloudSaveFactory& factory)
{
    return {factory.GetCurrentProfileData(), factory.CreateIdentifierFromGame(), Engine::Clock::Current().UtcNow()};
}

CloudProfile CloudProfile::FromBlob(std::string_view blob, const ICloudSaveFactory& factory)
try
{
    CloudProfile profile;
    const Engine::JsonValue parsed = Engine::JSON::Deserialise(blob);
    const auto* data = parsed.As<JsonDictionary>();
    if (!data)
        return profile;
    if (const auto* saveData = data->Find<std::string>("ProfileSaveData"))
        profile.m_profileSaveData = ReadSaveData(*saveData);
    if (const auto* identifier = data->Find<JsonDictionary>("CloudIdentifier"))
    {
        profile.m_cloudIdentifier = factory.CreateBlankIdentifier();
        profile.m_cloudIdentifier->PopulateFromData(*identifier);
    }
    if (const auto* time = data->Find<std::string>("TimeStamp"))
        profile.m_lastSavedAt = Engine::DateTime::Parse(*time).value_or(Engine::DateTime());
    return profile;
}
catch (const std::exception& error)
{
    Log::Warning(LogID::CLOUD_SAVE, "A cloud save of {0} bytes can't be read: {1}", blob.size(), error.what());
    return {};
}

SaveVersion CloudProfile::ReadVersion() const
{
    Core::KeyValueSave save(std::make_unique<Core::KeyValueSaveMemoryStream>("cloud save", m_profileSaveData));
    return SaveVersion::Read(save);
}

std::string CloudProfile::CreateSaveBlob() const
{
    const std::string_view data(reinterpret_cast<const char*>(m_profileSaveData.data()), m_profileSaveData.size());
    return Engine::JSON::Serialise(JsonDictionary{
        {"CloudIdentifier", m_cloudIdentifier->ToDictionary()},
        {"ProfileSaveData", Core::ToBase64(data)},
        {"TimeStamp", m_lastSavedAt}});
}

} // namespace CloudSave
