#pragma once

#include "engine/events/Event.h"
#include "engine/random/Random.h"
#include "packages/cloudsave/AndroidCloudSavePlatform.h"
#include "packages/cloudsave/OtherPeople.h"
#include "packages/cloudsave/SyncRecord.h"

#include <optional>

namespace CloudSave
{

// Mirrors the player's progress to the cloud, for their next phone. Each save has a version vector, which tells which
// of two saves has grown out of the other. That one goes on by itself, on all phones. Where the player has won or spent
// something on two phones that didn't hear of each other, they choose, once: the chosen save includes both from then
// on.
//
// Paid orders are the player's whichever save goes on. So they count as no progress, and where two saves meet, each
// gets the orders of the other.
//
// All of this holds for each person who uses the device. The others' progress waits there, and is taken up again when
// they are back. Who has none there yet goes on with a copy of the former person's, until their own comes from the
// cloud; if there is none either, they keep it. In any case the game starts anew for them, as soon as that disturbs
// nobody. As long as nobody is signed in, the last person is taken to play.
class CloudSaveManager
{
public:
    // Both have to outlive it.
    CloudSaveManager(ICloudSaveFactory& factory, GamesSdk& games)
        : m_factory(factory),
          m_games(games),
          m_platform(factory, games)
    {
    }

    // Before the first change is counted. Progress that has no version yet is from an older application, and gets one.
    void BeginCounting();
    // When the game starts or comes back: somebody else may have the device now.
    void BeginPlaying();

    // Before the game reads its save: goes on with the cloud's if that has grown out of this device's. It doesn't take
    // long.
    Engine::Task<> FetchProfile();

    // To be called with each change, before it is on the disk: when the player has won or spent something, and when
    // anything else is worth saving.
    void CountProgress() { Count(&SaveVersion::m_progress); }
    void CountChange() { Count(&SaveVersion::m_changes); }
    // Whether the cloud lacks any change, or couldn't be asked.
    bool HasNews() const { return m_hasNews; }

    // Looks what the player has done elsewhere, and saves what the cloud doesn't have, once they are signed in to the
    // phone's games service. What can't be done now waits for the next call.
    void Synchronise();
    // When the application may be killed soon. The phone finishes the upload even then. Another phone may turn out to
    // have saved meanwhile.
    void SaveNow();

    // Lets the player pick the cloud's progress, which takes the place of the device's, or delete it.
    void ShowSaveSelectionUI();
    // Ends with whether the cloud has no copy any more. The next save makes another one.
    Engine::Task<bool> DeleteAllSaves();
    // While the cloud's progress may take the place of the device's.
    bool IsResolvingConflict() const { return m_agreeing && !m_agreeing->IsComplete(); }
    // While it looks at the cloud's progress or saves there, or waits for somebody to sign in.
    bool IsExecutingTasks() const { return m_working && !m_working->IsComplete(); }

    // The player has chosen between the device's save and that one of the cloud, and goes on with it if true.
    Engine::Event<bool, const CloudProfile&>& OnChosen() { return m_onChosen; }
    // The cloud has the device's progress now.
    Engine::Event<>& OnCloudSaveChanged() { return m_onCloudSaveChanged; }

    // Whether a key of the application's save is this manager's own, and means nothing on another device.
    static bool IsOwnKey(std::string_view key) { return SyncRecord::IsOwnKey(key); }

private:
    using Opened = AndroidCloudSavePlatform::Opened;

    Engine::Task<> WatchUser();
    void MeetUser();
    void TakeUpOwn();
    Engine::Task<> StartAnewFor(std::string user);
    Engine::Task<> Work();
    // Ends with whether the device's progress goes on, and may be saved over what was opened.
    Engine::Task<bool> Agree(Opened& opened);
    Engine::Task<bool> Choose(Opened& opened);
    void GiveUp(const CloudProfile& cloud);
    Engine::Task<> OpenAgain(Opened& opened);
    Engine::Task<> Save(Opened opened);
    Engine::Task<> Upload(SavedGame opened, bool isLeaving);
    void TakeOver(const CloudProfile& cloud);
    Engine::Task<> Pick();

    void Count(VersionVector SaveVersion::*counts);
    SyncRecord ReadRecord() const;
    SaveVersion ReadVersion(const CloudProfile& cloud) const;
    SaveVersion::Order OrderTo(const CloudProfile& cloud) const;
    bool IncludesWhatItReplaces(const CloudProfile& profile, const SavedGame& replaced) const;
    const CloudProfile& FindNext(const Opened& opened) const;
    bool IsStillTheirs(const Opened& opened) const { return opened.m_user == m_games.UserId(); }
    bool IsKnown(const ICloudSaveIdentifier& cloud) const;

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    AndroidCloudSavePlatform m_platform;
    const std::int64_t m_run = Engine::Random().Next();
    std::optional<OtherPeople::Progress> m_found; // By who plays, as long as nobody knows who they are.
    bool m_isAsked = false;
    bool m_hasNews = false;
    std::optional<SavedGame> m_lastSaved; // As the cloud had it when this device's progress last included it.
    double m_timeSaved = 0;               // In seconds of this run.
    std::optional<Engine::Task<>> m_working;
    std::optional<Engine::Task<bool>> m_agreeing;
    std::optional<Engine::Task<>> m_picking;
    Engine::Event<bool, const CloudProfile&> m_onChosen;
    Engine::Event<> m_onCloudSaveChanged;
};

} // namespace CloudSave
