#include "packages/cloudsave/CloudSaveManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/json/JSON.h"
#include "engine/preferences/Preferences.h"
#include "packages/cloudsave/LogID.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

#include <ranges>

namespace CloudSave
{

using Core::DefaultSave;
using Core::Log;
using Engine::Preferences;
using Engine::Task;

namespace
{

// Of the application's save: the copy in the cloud that is known, and one that may have got there before the
// application ended.
constexpr std::string_view SAVE_KEY = "AndroidCloudSavePlatform.LastUploadedCloudSave";
constexpr std::string_view UPLOADING_KEY = "AndroidCloudSavePlatform.UploadingCloudSave";

// Of the preferences: whose progress this device has, if it came from the cloud.
constexpr std::string_view USER_KEY = "CloudSavePlatform.LastUserID";

// Of each save: the names of the states that led to it, parted by blanks, the last one at the end.
constexpr std::string_view HISTORY_KEY = "CloudSave.History";
constexpr std::size_t HISTORY_LENGTH = 100;

bool HasGrownFrom(std::string_view history, std::string_view progress)
{
    return std::ranges::any_of(
        std::views::split(history, ' '), [progress](const auto& name) { return std::ranges::equal(name, progress); });
}

std::string ReadHistory(const CloudProfile& cloud)
{
    Core::KeyValueSave save(std::make_unique<Core::KeyValueSaveMemoryStream>("cloud save", cloud.m_profileSaveData));
    return save.GetString(HISTORY_KEY, "");
}

void AddToHistory(const std::string& progress)
{
    std::string history = DefaultSave::Instance().GetString(HISTORY_KEY, "");
    if (history.ends_with(progress))
        return;
    history += (history.empty() ? "" : " ") + progress;
    while (std::ranges::count(history, ' ') >= std::ptrdiff_t(HISTORY_LENGTH))
        history.erase(0, history.find(' ') + 1);
    DefaultSave::Instance().SetString(HISTORY_KEY, history);
}

void Remember(std::string_view key, const ICloudSaveIdentifier& copy)
{
    DefaultSave::Instance().SetString(key, Engine::JSON::Serialise(copy.ToDictionary()));
}

} // namespace

void CloudSaveManager::SaveCurrent()
{
    m_isAsked = true;
    if (!IsWorking())
        m_working = Work();
}

// One thing after the other, so that two never meet in the cloud.
Task<> CloudSaveManager::Work()
{
    co_await Engine::Until([this] { return !m_games.UserId().empty(); });
    while (std::exchange(m_isAsked, false) && m_factory.CreateIdentifierFromGame())
    {
        const std::optional<AndroidCloudSavePlatform::Opened> opened = co_await m_platform.Open();
        if (!opened)
            continue;
        if (!co_await Compare(opened->m_profile))
            continue;
        co_await Save(opened->m_game);
    }
}

Task<> CloudSaveManager::Save(const SavedGame& opened)
{
    co_await Engine::EndOfFrame(); // When all that belongs together has changed.
    AddToHistory(NameProgress());
    const CloudProfile profile = CloudProfile::FromGame(m_factory);
    if (!profile.IsValid())
        co_return;
    Remember(UPLOADING_KEY, *profile.m_cloudIdentifier);
    if (!co_await m_platform.Save(opened, profile))
        co_return;
    Remember(SAVE_KEY, *profile.m_cloudIdentifier);
    if (Preferences::Current().HasKey(USER_KEY))
        Preferences::Current().SetString(USER_KEY, m_games.UserId());
}

Task<bool> CloudSaveManager::Compare(const CloudProfile& cloud)
{
    if (!cloud.IsValid())
        co_return true;
    if (!HasUserChanged())
    {
        const std::string theirs = m_factory.NameProgress(cloud.m_profileSaveData);
        if (IsKnown(*cloud.m_cloudIdentifier) || theirs == NameProgress() ||
            HasGrownFrom(DefaultSave::Instance().GetString(HISTORY_KEY, ""), theirs))
            co_return true;
    }
    m_resolving = ResolveConflict(cloud);
    co_return co_await *m_resolving;
}

Task<bool> CloudSaveManager::ResolveConflict(const CloudProfile& cloud)
{
    const std::string history = ReadHistory(cloud);
    if (!HasUserChanged() && HasGrownFrom(history, NameProgress()))
    {
        const Task<> waiting = m_factory.WaitForQuietMoment(); // In which the player may go on here, too.
        co_await waiting;
    }
    if (HasUserChanged())
        Log::Info(LogID::CLOUD_SAVE, "The device's progress is another player's");
    else if (HasGrownFrom(history, NameProgress()))
        Log::Info(LogID::CLOUD_SAVE, "The player has gone on with the device's progress elsewhere");
    else
    {
        const bool takesCloud = co_await m_factory.ShowConflictResolution(cloud);
        Log::Info(
            LogID::CLOUD_SAVE, "The player goes on with the progress of the {0}", takesCloud ? "cloud" : "device");
        if (!takesCloud)
        {
            Remember(SAVE_KEY, *cloud.m_cloudIdentifier);
            co_return true;
        }
    }
    co_await GoOnWith(cloud);
    co_return false;
}

Task<> CloudSaveManager::GoOnWith(const CloudProfile& cloud)
{
    m_isAsked = false; // That was about the progress that goes now.
    Preferences::Current().SetString(USER_KEY, m_games.UserId());
    Remember(SAVE_KEY, *cloud.m_cloudIdentifier);
    return m_factory.LoadProfile(cloud);
}

void CloudSaveManager::ShowSaveSelectionUI()
{
    if (!m_games.UserId().empty() && (!m_picking || m_picking->IsComplete()))
        m_picking = Pick();
}

Task<> CloudSaveManager::Pick()
{
    const std::optional<AndroidCloudSavePlatform::Opened> picked = co_await m_platform.Pick();
    co_await Engine::Until([this] { return !IsWorking(); });
    if (!picked || !picked->m_profile.IsValid())
        co_return;
    co_await GoOnWith(picked->m_profile);
}

Task<bool> CloudSaveManager::DeleteAllSaves()
{
    constexpr double LongestSave = 5; // It may wait for an answer of the player's, too.

    if (m_games.UserId().empty())
        co_return true;
    co_await Engine::Until([this] { return !IsWorking(); }, LongestSave);
    co_return co_await m_platform.Delete();
}

bool CloudSaveManager::HasUserChanged() const
{
    const std::string last = Preferences::Current().GetString(USER_KEY);
    return !last.empty() && last != m_games.UserId();
}

bool CloudSaveManager::IsKnown(const ICloudSaveIdentifier& cloud) const
{
    for (const std::string_view key : {SAVE_KEY, UPLOADING_KEY})
    {
        const Engine::JsonValue known = Core::ReadForeignJson(DefaultSave::Instance().GetString(key, ""));
        const std::unique_ptr<ICloudSaveIdentifier> identifier = m_factory.CreateBlankIdentifier();
        if (const auto* data = known.As<Engine::JsonDictionary>())
        {
            identifier->PopulateFromData(*data);
            if (identifier->ToDictionary() == cloud.ToDictionary())
                return true;
        }
    }
    return false;
}

} // namespace CloudSave
