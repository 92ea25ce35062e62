#include "packages/cloudsave/CloudSaveManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/json/JSON.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/CloudSaveLog.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/text/ForeignJson.h"

#include <cassert>

namespace CloudSave
{

using Core::DefaultSave;
using Engine::Task;
using Order = SaveVersion::Order;

namespace
{

std::string Describe(const CloudProfile& profile)
{
    return Engine::JSON::Serialise(profile.m_cloudIdentifier->ToDictionary());
}

} // namespace

// ---- Versions -------------------------------------------------------------------------------------------------------

void CloudSaveManager::BeginCounting()
{
    SyncRecord record = ReadRecord();
    if (!m_factory.HasProfile()) // Then this phone has nothing of what the cloud has, whatever it remembers.
    {
        SaveVersion& version = record.m_version; // Its runs stay: they tell the cloud's counts from the next ones.
        version.m_progress = version.m_givenUp = version.m_changes = {};
        record.m_uploaded.reset();
        record.m_copy.clear();
    }
    if (!record.m_uploaded)
        record.m_uploaded = record.m_version.KnownProgress();
    record.Write();
    BeginPlaying();
    WatchUser().Forget();
}

void CloudSaveManager::Count(VersionVector SaveVersion::*counts)
{
    SyncRecord record = ReadRecord();
    if (counts == &SaveVersion::m_progress)
        record.m_version.BeginIncarnation(record.m_phone, m_run);
    (record.m_version.*counts).Increment(record.m_phone, record.m_version.m_givenUp);
    record.Write();
    m_hasNews = true;
}

// What older versions of the application have left begins to count now.
SyncRecord CloudSaveManager::ReadRecord() const
{
    SyncRecord record = SyncRecord::Read();
    if (!record.m_version.m_isWritten && m_factory.HasProgress(m_factory.GetCurrentProfileData()))
        record.m_version.m_progress.Increment(record.m_phone);
    return record;
}

SaveVersion CloudSaveManager::ReadVersion(const CloudProfile& cloud) const
{
    SaveVersion version = cloud.ReadVersion();
    if (!version.m_isWritten && m_factory.HasProgress(cloud.m_profileSaveData) && !IsKnown(*cloud.m_cloudIdentifier))
        version.m_progress.Increment(Core::ToText(Core::GenerateHash(cloud.m_profileSaveData)));
    return version;
}

Order CloudSaveManager::OrderTo(const CloudProfile& cloud) const
{
    if (!cloud.IsValid())
        return Order::Follows;
    const SyncRecord own = ReadRecord();
    if (own.m_isLent)
        return Order::Precedes;
    const SaveVersion theirs = ReadVersion(cloud);
    return own.HasRepeatedCounts(theirs) ? Order::Concurrent : own.m_version.OrderTo(theirs);
}

bool CloudSaveManager::IncludesWhatItReplaces(const CloudProfile& profile, const SavedGame& replaced) const
{
    const CloudProfile cloud = CloudProfile::FromBlob(replaced.m_data, m_factory);
    return !profile.IsValid() || !cloud.IsValid() || profile.ReadVersion().Includes(ReadVersion(cloud));
}

// ---- People ---------------------------------------------------------------------------------------------------------

void CloudSaveManager::BeginPlaying()
{
    if (m_games.UserId().empty())
        m_found = m_factory.GetCurrentProfileData();
    MeetUser();
}

// The phone doesn't tell when somebody else is signed in.
Task<> CloudSaveManager::WatchUser()
{
    for (std::string user = m_games.UserId();; user = m_games.UserId())
    {
        co_await Engine::Until([&] { return m_games.UserId() != user; });
        MeetUser();
        Synchronise();
    }
}

// Whoever is signed in first has played there up to now.
void CloudSaveManager::MeetUser()
{
    const std::string user = m_games.UserId();
    if (user.empty())
        return;
    const std::optional<OtherPeople::Progress> found = std::exchange(m_found, std::nullopt);
    SyncRecord record = ReadRecord();
    if (user == record.m_user)
        return;
    CloudSaveLog::Log("Saving platform user {0}", user);
    if (!record.m_user.empty())
    {
        const OtherPeople::Progress former = found ? *found : m_factory.GetCurrentProfileData();
        if (OtherPeople::Has(record.m_user)) // They have had no time to take up their own.
            OtherPeople::KeepOrders(record.m_user, former);
        else
            OtherPeople::Keep(record.m_user, former);
        m_factory.ChangePlayer(former);
        m_lastSaved.reset();
        record = ReadRecord();
        record.m_isLent = true;
    }
    record.m_user = user;
    record.Write();
}

void CloudSaveManager::TakeUpOwn()
{
    const OtherPeople::Progress own = OtherPeople::Take(SyncRecord::Read().m_user);
    if (own.empty())
        return;
    CloudSaveLog::Log("The player is back at their own progress");
    m_isAsked = false; // To save the progress that goes now.
    Core::KeyValueSave save(std::make_unique<Core::KeyValueSaveMemoryStream>("own progress", own));
    const SyncRecord record = SyncRecord::ReadFrom(save);
    m_factory.LoadProfile(own);
    record.Write();
    for (const OtherPeople::Progress& gone : OtherPeople::TakeOrders(record.m_user))
        m_factory.AddOrders(gone);
}

// As soon as that disturbs nobody, and with their own progress if it waits here. They may have gone by then.
Task<> CloudSaveManager::StartAnewFor(std::string user)
{
    const auto hasLeft = [&] { return m_games.UserId() != user; };
    co_await Engine::Until([&] { return hasLeft() || m_factory.CanStartAnew(); });
    if (hasLeft())
        co_return;
    TakeUpOwn();
    co_await m_factory.StartAnew();
}

// ---- Meeting the cloud's save ---------------------------------------------------------------------------------------

Task<> CloudSaveManager::FetchProfile()
{
    constexpr double Patience = 5; // Of the player, who looks at the loading screen.

    if (m_games.UserId().empty())
        co_return;
    TakeUpOwn();
    const Task<std::optional<Opened>> opening = m_platform.Open();
    co_await Engine::Until([&opening] { return opening.IsComplete(); }, Patience);
    if (!opening.IsComplete())
        co_return;
    const std::optional<Opened>& opened = opening.Result();
    if (opened && IsStillTheirs(*opened) && OrderTo(FindNext(*opened)) == Order::Precedes)
        TakeOver(FindNext(*opened));
}

void CloudSaveManager::Synchronise()
{
    m_isAsked = true;
    if (!IsExecutingTasks())
        m_working = Work();
}

// One thing after the other, so that two never meet in the cloud.
Task<> CloudSaveManager::Work()
{
    CloudSaveLog::Log("CloudSaveManager.Load authenticated: {0}", !m_games.UserId().empty());
    co_await Engine::Until([this] { return !m_games.UserId().empty(); });
    while (std::exchange(m_isAsked, false) && m_factory.CreateIdentifierFromGame())
    {
        MeetUser();
        const std::string user = m_games.UserId();
        if (OtherPeople::Has(user))
        {
            co_await StartAnewFor(user);
            continue;
        }
        std::optional<Opened> opened = co_await m_platform.Open();
        m_hasNews |= !opened; // The cloud may have all that the player has done so far.
        if (opened)
        {
            m_agreeing = Agree(*opened);
            if (!co_await *m_agreeing)
                continue;
        }
        if (m_factory.IsOnlineAsFormer()) // The cloud has brought nothing of their own.
            co_await StartAnewFor(user);
        else if (opened)
        {
            m_lastSaved = opened->m_game;
            co_await Save(*std::move(opened));
        }
    }
}

Task<bool> CloudSaveManager::Agree(Opened& opened)
{
    for (Order order; (order = OrderTo(FindNext(opened))) != Order::Follows;)
    {
        bool takesCloud = true;
        if (order == Order::Concurrent)
            takesCloud = co_await Choose(opened);
        else if (!m_factory.CanStartAnew())
        {
            co_await Engine::Until([this] { return m_factory.CanStartAnew(); });
            co_await OpenAgain(opened);
            takesCloud = false; // In a match, say, the player may have won something here, too.
        }
        if (!IsStillTheirs(opened))
            co_return false;
        if (!takesCloud)
            continue;
        TakeOver(FindNext(opened));
        co_await m_factory.StartAnew();
        co_return false;
    }
    if (opened.m_profile.IsValid())
    {
        m_factory.AddOrders(opened.m_profile.m_profileSaveData);
        GiveUp(opened.m_profile);
    }
    else
        CloudSaveLog::Log("ResolveServerData: Server profile missing or invalid, keep playing.");
    co_return true;
}

// Ends with whether the player goes on with the cloud's progress.
Task<bool> CloudSaveManager::Choose(Opened& opened)
{
    CloudSaveLog::Log("ResolveServerData: remote and local are valid...");
    CloudSaveLog::Log("ResolveServerData: ... and are NOT equal. Show prompt");
    const bool takesCloud = co_await m_factory.ShowConflictResolution(
        opened.m_profile, [this, user = opened.m_user] { return m_games.UserId() == user; });
    co_await OpenAgain(opened);
    if (!IsStillTheirs(opened))
        co_return false;
    CloudSaveLog::Log(
        "AndroidCloudSavePlatform.OnConflictResolved: {0}",
        takesCloud ? "User chose cloud data, update local information"
                   : "User chose local data, upload to Google immediately");
    m_onChosen.Raise(takesCloud, opened.m_profile);
    if (takesCloud)
        co_return true;
    GiveUp(opened.m_profile);
    CountProgress(); // More than either has.
    SyncRecord record = ReadRecord();
    record.m_uploaded = record.m_version.KnownProgress();
    record.Write();
    co_return false;
}

// Of the cloud's progress, what the device's doesn't have.
void CloudSaveManager::GiveUp(const CloudProfile& cloud)
{
    const SaveVersion theirs = ReadVersion(cloud);
    SyncRecord record = ReadRecord();
    if (record.m_version.Includes(theirs))
        return;
    record.m_version.GiveUp(theirs);
    record.Write();
}

// The other device may have gone on meanwhile.
Task<> CloudSaveManager::OpenAgain(Opened& opened)
{
    std::optional<Opened> latest = co_await m_platform.Open();
    if (!latest || latest->m_user != opened.m_user || !latest->m_profile.IsValid() ||
        !ReadVersion(latest->m_profile).Includes(ReadVersion(opened.m_profile)))
        co_return;
    if (!latest->m_other.IsValid())
        latest->m_other = std::move(opened.m_other);
    opened = *std::move(latest);
}

// Where the cloud had two versions, and this device has neither, it goes on with the one that has gone from there. So
// the player is asked then.
const CloudProfile& CloudSaveManager::FindNext(const Opened& opened) const
{
    return OrderTo(opened.m_other) == Order::Precedes ? opened.m_other : opened.m_profile;
}

void CloudSaveManager::TakeOver(const CloudProfile& cloud)
{
    CloudSaveLog::Log("The cloud's progress goes on: {0}", cloud);
    m_isAsked = false; // To save the progress that goes now.
    SyncRecord record = ReadRecord();
    SaveVersion version = ReadVersion(cloud);
    if (record.m_isLent)
        CloudSaveLog::Log("Ignoring local save as platform user has changed and a cloud save is available.");
    else
        version.GiveUp(record.m_version);
    record.m_version = std::move(version);
    record.m_uploaded = record.m_version.KnownProgress();
    record.m_copy = Describe(cloud);
    record.m_isLent = false;
    m_factory.LoadProfile(cloud.m_profileSaveData);
    record.Write();
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

Task<> CloudSaveManager::Save(Opened opened)
{
    co_await Engine::EndOfFrame(); // When all that belongs together has changed.
    if (!IsStillTheirs(opened))
        co_return;
    m_hasNews = false;
    if (!opened.m_profile.IsValid() || !ReadVersion(opened.m_profile).Includes(ReadRecord().m_version))
        co_await Upload(opened.m_game, false);
    else
        CloudSaveLog::Log("CloudSaveManager.OnSavedGameOpenedInternal: LastSavedProfile is a match to loaded profile");
}

void CloudSaveManager::SaveNow()
{
    constexpr double SecondsBetween = 10; // When there is nothing but small changes.
    if (!m_lastSaved)
        return CloudSaveLog::Log(
            "AndroidCloudSavePlatform.SaveInternal: Attempting to save when we have not loaded a valid save. Ignore");
    if (IsResolvingConflict() ||
        (!m_hasNews && Engine::Clock::Current().RealtimeSinceStartup() < m_timeSaved + SecondsBetween))
        return;
    CountChange();
    m_hasNews = false;
    Upload(*m_lastSaved, true).Forget();
}

// Writes to the disk first: else this phone's own save looks like another's after a crash.
Task<> CloudSaveManager::Upload(SavedGame opened, bool isLeaving)
{
    constexpr double LongestWrite = 5; // The disk may be full.

    SyncRecord record = ReadRecord();
    record.m_uploaded = record.m_version.KnownProgress();
    record.m_isLent = false; // The cloud has nothing else.
    record.Write();
    const std::string user = record.m_user;
    const CloudProfile profile = CloudProfile::FromGame(m_factory);
    assert(IncludesWhatItReplaces(profile, opened));
    SyncRecord::BeginSaving();
    if (isLeaving)
        DefaultSave::Instance().WaitUntilSaved();
    co_await Engine::Until([] { return DefaultSave::Instance().IsSaved(); }, LongestWrite);

    std::optional<SavedGame> saved;
    if (profile.IsValid() && m_games.UserId() == user)
        saved = co_await m_platform.Save(std::move(opened), profile);
    m_hasNews |= !saved;
    record = ReadRecord();
    if (!saved || record.m_user != user || record.m_isLent) // Somebody else has played there meanwhile.
        co_return;
    m_lastSaved = std::move(saved);
    m_timeSaved = Engine::Clock::Current().RealtimeSinceStartup();
    record.m_copy = Describe(profile);
    record.Write();
    m_onCloudSaveChanged.Raise();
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
    co_await Engine::Until([this] { return !IsExecutingTasks(); });
    if (!picked || !picked->m_profile.IsValid() || !IsStillTheirs(*picked))
        co_return;
    TakeOver(picked->m_profile);
    co_await m_factory.StartAnew();
}

Task<bool> CloudSaveManager::DeleteAllSaves()
{
    constexpr double LongestSave = 5; // It may wait for an answer of the player's, too.

    if (m_games.UserId().empty())
        co_return true;
    co_await Engine::Until([this] { return !IsExecutingTasks(); }, LongestSave);
    co_return co_await m_platform.Delete();
}

// ---- What is known --------------------------------------------------------------------------------------------------

bool CloudSaveManager::IsKnown(const ICloudSaveIdentifier& cloud) const
{
    const Engine::JsonValue known = Core::ReadForeignJson(SyncRecord::Read().m_copy);
    const auto* data = known.As<Engine::JsonDictionary>();
    if (!data)
        return false;
    const std::unique_ptr<ICloudSaveIdentifier> identifier = m_factory.CreateBlankIdentifier();
    identifier->PopulateFromData(*data);
    return identifier->ToDictionary() == cloud.ToDictionary();
}

} // namespace CloudSave
