#include "packages/cloudsave/CloudProfile.h"

#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/CloudSaveLog.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"
#include "packages/core/text/Base64.h"

namespace CloudSave
{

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
    if (blob.empty()) // Nobody has saved yet.
        return profile;
    const Engine::JsonValue parsed = Engine::JSON::Deserialise(blob);
    const auto* data = parsed.As<JsonDictionary>();
    if (!data)
    {
        CloudSaveLog::Log(
            "CloudProfile.CloudProfile Loaded data is invalid (cannot read as dictionary!) : {0} bytes", blob.size());
        return profile;
    }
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
    Core::Log::Warning(LogID::CLOUD_SAVE, "A cloud save of {0} bytes can't be read: {1}", blob.size(), error.what());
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

std::string ToText(const CloudProfile& profile)
{
    const auto& identifier = profile.m_cloudIdentifier;
    return Engine::Format(
        "CloudProfile: ProfileSaveData Length: {0}, CloudIdentifier: '{1}', LastSavedAt: {2}",
        profile.m_profileSaveData.size(), identifier ? Engine::JSON::Serialise(identifier->ToDictionary()) : "null",
        profile.m_lastSavedAt);
}

} // namespace CloudSave
