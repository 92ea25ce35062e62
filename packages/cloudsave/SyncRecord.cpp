#include "packages/cloudsave/SyncRecord.h"

#include "engine/device/Device.h"
#include "engine/preferences/Preferences.h"
#include "engine/random/Random.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

#include <cassert>

namespace CloudSave
{

using Core::DefaultSave;
using Engine::Preferences;

namespace
{

// Of the application's save.
constexpr std::string_view COPY_KEY = "AndroidCloudSavePlatform.LastUploadedCloudSave";
constexpr std::string_view UPLOADED_KEY = "AndroidCloudSavePlatform.SavedProgress";
constexpr std::string_view USER_KEY = "AndroidCloudSavePlatform.User";
constexpr std::string_view LENT_KEY = "AndroidCloudSavePlatform.IsLent";

// Of the preferences.
constexpr std::string_view LAST_USER_KEY = "CloudSavePlatform.LastUserID"; // For saves that are old, or have lost it.
constexpr std::string_view PHONE_KEY = "CloudSavePlatform.PhoneID";

// The phone's own identifier stays when the application is installed anew, and the preferences may be copied to another
// phone. Together they name one run of counts.
std::string NamePhone()
{
    Preferences& preferences = Preferences::Current();
    if (!preferences.HasKey(PHONE_KEY))
    {
        Engine::Random chance;
        const std::uint32_t first = chance.Next();
        preferences.SetString(PHONE_KEY, Engine::Format("{0:X8}{1:X8}", first, chance.Next()));
    }
    return preferences.GetString(PHONE_KEY) + Engine::Device::Current().m_uniqueIdentifier;
}

} // namespace

SyncRecord SyncRecord::Read()
{
    return ReadFrom(DefaultSave::Instance());
}

SyncRecord SyncRecord::ReadFrom(Core::KeyValueSave& save)
{
    SyncRecord record{
        .m_version = SaveVersion::Read(save),
        .m_uploaded = {},
        .m_copy = save.GetString(COPY_KEY, ""),
        .m_user = save.GetString(USER_KEY, Preferences::Current().GetString(LAST_USER_KEY)),
        .m_isLent = save.GetBool(LENT_KEY, false),
        .m_phone = NamePhone()};
    if (save.ContainsKey(UPLOADED_KEY))
        record.m_uploaded.emplace().ReadFrom(save, UPLOADED_KEY);
    return record;
}

void SyncRecord::Write() const
{
    DefaultSave& save = DefaultSave::Instance();
    m_version.Write(save);
    if (m_uploaded)
        m_uploaded->WriteTo(save, UPLOADED_KEY);
    else
        save.RemoveKey(UPLOADED_KEY);
    save.SetString(COPY_KEY, m_copy);
    save.SetString(USER_KEY, m_user);
    Preferences::Current().SetString(LAST_USER_KEY, m_user);
    save.SetBool(LENT_KEY, m_isLent);
    assert(Read() == *this);
}

void SyncRecord::BeginSaving()
{
    DefaultSave& save = DefaultSave::Instance();
    if (save.HasUnsavedModifications())
        save.Save();
}

bool SyncRecord::HasRepeatedCounts(const SaveVersion& cloud) const
{
    const std::int64_t uploaded = m_uploaded ? m_uploaded->Of(m_phone) : 0;
    return m_version.IncarnationOf(m_phone).m_number != cloud.IncarnationOf(m_phone).m_number &&
           std::min(m_version.m_progress.Of(m_phone), cloud.KnownProgress().Of(m_phone)) >
               std::max(uploaded, m_version.SharedCount(cloud, m_phone));
}

} // namespace CloudSave
