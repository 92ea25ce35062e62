#pragma once

#include "engine/random/Random.h"
#include "packages/cloudsave/AndroidCloudSavePlatform.h"
#include "packages/cloudsave/SaveHistory.h"

#include <optional>

namespace CloudSave
{

// Mirrors the player's progress to the cloud, for their next phone. Each save has a history, which tells which of two
// has grown out of the other. That one goes on by itself, on all phones. Where the player has won or spent something on
// two phones that neither has heard of, they choose, once: what goes on includes both from then on.
//
// What was paid for is the player's whatever goes on. So it makes no difference to that, and each meeting of two saves
// gives each of them the orders of the other.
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

    // Before the first change is told: what is there by then, older versions have left.
    void BeginHistory();

    // Before the game reads its save: goes on with the cloud's if that has grown out of this device's. It doesn't take
    // long.
    Engine::Task<> FetchProfile();

    // To be told at once, before the change is on the disk: the player has won or spent something, or anything else is
    // worth saving.
    void CountProgress() { Count(&SaveHistory::m_progress); }
    void CountChange() { Count(&SaveHistory::m_changes); }
    // Whether any of it isn't in the cloud yet.
    bool HasNews() const { return m_hasNews; }

    // Looks what the player has done elsewhere, and saves what the cloud doesn't have, once they are signed in to the
    // phone's games service. What can't be done now waits for the next call.
    void Synchronise();
    // When the application may never go on. The phone does the rest. It may turn out later that another device has
    // saved, too.
    void SaveNow();

    // Lets the player pick the cloud's progress, which takes the place of the device's, or delete it.
    void ShowSaveSelectionUI();
    // Ends with whether the cloud has no copy any more. The next save makes another one.
    Engine::Task<bool> DeleteAllSaves();
    // From when the cloud's progress may take the place of the device's until the game goes on with one of them.
    bool IsResolvingConflict() const { return m_agreeing && !m_agreeing->IsComplete(); }

    // Whether a key of the application's save is this manager's own, and means nothing on another device.
    static bool IsOwnKey(std::string_view key) { return key.starts_with("AndroidCloudSavePlatform."); }

private:
    using Opened = AndroidCloudSavePlatform::Opened;

    Engine::Task<> Work();
    // Ends with whether the device's progress goes on, and may be saved over what was opened.
    Engine::Task<bool> Agree(Opened& opened);
    Engine::Task<bool> Choose(Opened& opened);
    void GiveUp(const CloudProfile& cloud);
    Engine::Task<> OpenAgain(Opened& opened);
    Engine::Task<> Save(Opened opened);
    Engine::Task<> Commit(SavedGame opened, CloudProfile profile);
    void TakeOver(const CloudProfile& cloud);
    Engine::Task<> Pick();

    void Count(PhoneCounts SaveHistory::*counts);
    SaveHistory ReadHistory() const;
    SaveHistory ReadHistory(const CloudProfile& cloud) const;
    SaveHistory::Order OrderTo(const CloudProfile& cloud) const;
    bool IsWorking() const { return m_working && !m_working->IsComplete(); }
    bool HasUserChanged() const;
    bool IsKnown(const ICloudSaveIdentifier& cloud) const;

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    AndroidCloudSavePlatform m_platform;
    const std::int64_t m_run = Engine::Random().Next();
    bool m_isAsked = false;
    bool m_hasNews = false;
    std::optional<SavedGame> m_lastSaved; // As the cloud had it when this device's progress last included it.
    double m_timeSaved = 0;               // In seconds of this run.
    std::optional<Engine::Task<>> m_working;
    std::optional<Engine::Task<bool>> m_agreeing;
    std::optional<Engine::Task<>> m_picking;
};

} // namespace CloudSave
