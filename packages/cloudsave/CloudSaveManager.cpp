#include "packages/cloudsave/CloudSaveManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/json/JSON.h"
#include "engine/preferences/Preferences.h"
#include "engine/random/Random.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/LogID.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

namespace CloudSave
{

using Core::DefaultSave;
using Core::Log;
using Engine::Preferences;
using Engine::Task;
using Order = SaveHistory::Order;

namespace
{

// Of the application's save: the copy in the cloud that this device has saved or loaded last.
constexpr std::string_view SAVE_KEY = "AndroidCloudSavePlatform.LastUploadedCloudSave";

// All progress that the cloud may have of this device.
constexpr std::string_view SAVED_KEY = "AndroidCloudSavePlatform.SavedProgress";

// Of the preferences: whose progress this device has, if it came from the cloud,
constexpr std::string_view USER_KEY = "CloudSavePlatform.LastUserID";
// and the device's own name in histories.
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

void RememberCopy(const ICloudSaveIdentifier& copy)
{
    DefaultSave::Instance().SetString(SAVE_KEY, Engine::JSON::Serialise(copy.ToDictionary()));
}

void NoteSaved(const SaveHistory& history)
{
    history.KnownProgress().WriteTo(DefaultSave::Instance(), SAVED_KEY);
}

// After a full disk, or from a backup, the device goes on with an older state than it has saved in the cloud. Then
// another run counts the same once more, for something else.
bool HasRepeatedCounts(const SaveHistory& own, const SaveHistory& cloud)
{
    PhoneCounts saved;
    saved.ReadFrom(DefaultSave::Instance(), SAVED_KEY);
    const std::string phone = NamePhone();
    return own.m_runs.Of(phone) != cloud.m_runs.Of(phone) &&
           std::min(own.m_progress.Of(phone), cloud.KnownProgress().Of(phone)) >
               std::max(saved.Of(phone), own.SharedCount(cloud, phone));
}

void BeginSaving()
{
    DefaultSave& save = DefaultSave::Instance();
    if (save.HasUnsavedModifications())
        save.Save();
}

void SaveToDisk()
{
    BeginSaving();
    DefaultSave::Instance().WaitUntilSaved();
}

} // namespace

// ---- History --------------------------------------------------------------------------------------------------------

void CloudSaveManager::BeginHistory()
{
    const SaveHistory history = ReadHistory();
    history.Write(DefaultSave::Instance());
    if (!DefaultSave::Instance().ContainsKey(SAVED_KEY))
        NoteSaved(history);
}

void CloudSaveManager::Count(PhoneCounts SaveHistory::*counts)
{
    SaveHistory history = ReadHistory();
    if (counts == &SaveHistory::m_progress)
        history.NoteRun(NamePhone(), m_run);
    (history.*counts).Add(NamePhone(), history.m_givenUp);
    history.Write(DefaultSave::Instance());
    m_hasNews = true;
}

// What older versions have left begins its history now.
SaveHistory CloudSaveManager::ReadHistory() const
{
    SaveHistory history = SaveHistory::Read(DefaultSave::Instance());
    if (!history.m_isWritten && m_factory.HasProgress(m_factory.GetCurrentProfileData()))
        history.m_progress.Add(NamePhone());
    return history;
}

SaveHistory CloudSaveManager::ReadHistory(const CloudProfile& cloud) const
{
    SaveHistory history = cloud.ReadHistory();
    if (!history.m_isWritten && m_factory.HasProgress(cloud.m_profileSaveData) && !IsKnown(*cloud.m_cloudIdentifier))
        history.m_progress.Add(Core::ToText(Core::GenerateHash(cloud.m_profileSaveData)));
    return history;
}

Order CloudSaveManager::OrderTo(const CloudProfile& cloud) const
{
    if (!cloud.IsValid())
        return Order::Follows;
    if (HasUserChanged())
        return Order::Precedes;
    const SaveHistory own = ReadHistory();
    const SaveHistory theirs = ReadHistory(cloud);
    return HasRepeatedCounts(own, theirs) ? Order::Parted : own.OrderTo(theirs);
}

// ---- Meeting the cloud's save ---------------------------------------------------------------------------------------

Task<> CloudSaveManager::FetchProfile()
{
    constexpr double Patience = 5; // Of the player, who looks at the loading screen.

    if (m_games.UserId().empty())
        co_return;
    const Task<std::optional<Opened>> opening = m_platform.Open();
    co_await Engine::Until([&opening] { return opening.IsComplete(); }, Patience);
    if (!opening.IsComplete())
        co_return;
    const std::optional<Opened>& opened = opening.Result();
    if (opened && OrderTo(opened->m_profile) == Order::Precedes)
        TakeOver(opened->m_profile);
}

void CloudSaveManager::Synchronise()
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
        std::optional<Opened> opened = co_await m_platform.Open();
        if (!opened)
            continue;
        m_agreeing = Agree(*opened);
        if (!co_await *m_agreeing)
            continue;
        m_lastSaved = opened->m_game;
        co_await Save(*std::move(opened));
    }
}

Task<bool> CloudSaveManager::Agree(Opened& opened)
{
    for (Order order; (order = OrderTo(opened.m_profile)) != Order::Follows;)
    {
        bool takesCloud = true;
        if (order == Order::Parted)
            takesCloud = co_await Choose(opened);
        else if (!m_factory.CanStartAnew())
        {
            co_await Engine::Until([this] { return m_factory.CanStartAnew(); });
            co_await OpenAgain(opened);
            continue; // In a match, say, the player may have won something here, too.
        }
        if (!takesCloud)
            continue;
        TakeOver(opened.m_profile);
        co_await m_factory.StartAnew();
        co_return false;
    }
    if (opened.m_profile.IsValid())
    {
        m_factory.AddOrders(opened.m_profile.m_profileSaveData);
        GiveUp(opened.m_profile);
    }
    co_return true;
}

// Ends with whether the player goes on with the cloud's progress.
Task<bool> CloudSaveManager::Choose(Opened& opened)
{
    const bool takesCloud = co_await m_factory.ShowConflictResolution(opened.m_profile);
    co_await OpenAgain(opened);
    Log::Info(LogID::CLOUD_SAVE, "The player goes on with the progress of the {0}", takesCloud ? "cloud" : "device");
    if (takesCloud)
        co_return true;
    GiveUp(opened.m_profile);
    CountProgress(); // More than either has.
    NoteSaved(ReadHistory());
    co_return false;
}

// Whatever the device's progress doesn't have of it.
void CloudSaveManager::GiveUp(const CloudProfile& cloud)
{
    const SaveHistory theirs = ReadHistory(cloud);
    SaveHistory history = ReadHistory();
    if (history.Includes(theirs))
        return;
    history.GiveUp(theirs);
    history.Write(DefaultSave::Instance());
}

// The other device may have gone on meanwhile.
Task<> CloudSaveManager::OpenAgain(Opened& opened)
{
    std::optional<Opened> latest = co_await m_platform.Open();
    if (latest && latest->m_profile.IsValid() && ReadHistory(latest->m_profile).Includes(ReadHistory(opened.m_profile)))
        opened = *std::move(latest);
}

// All of it reaches the disk at once, and what it depends on after it.
void CloudSaveManager::TakeOver(const CloudProfile& cloud)
{
    m_isAsked = false; // That was about the progress that goes now.
    const bool isSamePlayer = !HasUserChanged();
    SaveHistory history = ReadHistory(cloud);
    if (isSamePlayer)
        history.GiveUp(ReadHistory());
    m_factory.LoadProfile(cloud, isSamePlayer);
    history.Write(DefaultSave::Instance());
    NoteSaved(history);
    RememberCopy(*cloud.m_cloudIdentifier);
    SaveToDisk();
    Preferences::Current().SetString(USER_KEY, m_games.UserId());
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

Task<> CloudSaveManager::Save(Opened opened)
{
    co_await Engine::EndOfFrame(); // When all that belongs together has changed.
    m_hasNews = false;
    if (opened.m_profile.IsValid() && ReadHistory(opened.m_profile).Includes(ReadHistory()))
        co_return;
    NoteSaved(ReadHistory());
    CloudProfile profile = CloudProfile::FromGame(m_factory);

    // What an application that ends now would forget, but not the cloud, would look like another device's.
    constexpr double LongestWrite = 5; // The disk may be full.
    BeginSaving();
    co_await Engine::Until([] { return DefaultSave::Instance().IsSaved(); }, LongestWrite);
    co_await Commit(opened.m_game, std::move(profile));
}

void CloudSaveManager::SaveNow()
{
    constexpr double SecondsBetween = 10; // When there is nothing but small changes.
    if (!m_lastSaved || IsResolvingConflict() ||
        (!m_hasNews && Engine::Clock::Current().RealtimeSinceStartup() < m_timeSaved + SecondsBetween))
        return;
    CountChange();
    NoteSaved(ReadHistory());
    SaveToDisk();
    m_hasNews = false;
    Commit(*m_lastSaved, CloudProfile::FromGame(m_factory)).Forget();
}

Task<> CloudSaveManager::Commit(SavedGame opened, CloudProfile profile)
{
    std::optional<SavedGame> saved;
    if (profile.IsValid())
        saved = co_await m_platform.Save(std::move(opened), profile);
    m_hasNews |= !saved;
    if (!saved)
        co_return;
    m_lastSaved = std::move(saved);
    m_timeSaved = Engine::Clock::Current().RealtimeSinceStartup();
    RememberCopy(*profile.m_cloudIdentifier);
    if (Preferences::Current().HasKey(USER_KEY))
        Preferences::Current().SetString(USER_KEY, m_games.UserId());
}

// ---- What the player does with saved games --------------------------------------------------------------------------

void CloudSaveManager::ShowSaveSelectionUI()
{
    if (!m_games.UserId().empty() && (!m_picking || m_picking->IsComplete()))
        m_picking = Pick();
}

Task<> CloudSaveManager::Pick()
{
    const std::optional<Opened> picked = co_await m_platform.Pick();
    co_await Engine::Until([this] { return !IsWorking(); });
    if (!picked || !picked->m_profile.IsValid())
        co_return;
    TakeOver(picked->m_profile);
    co_await m_factory.StartAnew();
}

Task<bool> CloudSaveManager::DeleteAllSaves()
{
    constexpr double LongestSave = 5; // It may wait for an answer of the player's, too.

    if (m_games.UserId().empty())
        co_return true;
    co_await Engine::Until([this] { return !IsWorking(); }, LongestSave);
    co_return co_await m_platform.Delete();
}

// ---- What is known --------------------------------------------------------------------------------------------------

bool CloudSaveManager::HasUserChanged() const
{
    const std::string last = Preferences::Current().GetString(USER_KEY);
    return !last.empty() && last != m_games.UserId();
}

bool CloudSaveManager::IsKnown(const ICloudSaveIdentifier& cloud) const
{
    const Engine::JsonValue known = Core::ReadForeignJson(DefaultSave::Instance().GetString(SAVE_KEY, ""));
    const auto* data = known.As<Engine::JsonDictionary>();
    if (!data)
        return false;
    const std::unique_ptr<ICloudSaveIdentifier> identifier = m_factory.CreateBlankIdentifier();
    identifier->PopulateFromData(*data);
    return identifier->ToDictionary() == cloud.ToDictionary();
}

} // namespace CloudSave
