#pragma once

#include "packages/cloudsave/AndroidCloudSavePlatform.h"

#include <optional>

namespace CloudSave
{

// Mirrors the player's progress to the cloud, for their next phone. Where another phone has gone on from this one's
// progress, so does this one. Where both have gone on, the player chooses, once, which progress to go on with; the
// other one's stays with its phone until it asks there.
//
// Progress has a history: the names of the last states that led to it, which the save carries along. Nothing is lost
// when a state gives way to one that has grown out of it. A copy that hasn't is saved over only if this device knows
// it: has saved it itself, or the player has settled it. Those are remembered in the application's save, too, though
// not carried to other devices by it.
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

    // Compares the device's progress with the cloud's and saves it there, once the player is signed in to the phone's
    // games service. What can't be done now waits for the next call.
    void SaveCurrent();
    // Lets the player pick the cloud's progress, which takes the place of the device's, or delete it.
    void ShowSaveSelectionUI();
    // Ends with whether the cloud has no copy any more. The next save makes another one.
    Engine::Task<bool> DeleteAllSaves();
    // From the question to the player until the game goes on with the answer.
    bool IsResolvingConflict() const { return m_resolving && !m_resolving->IsComplete(); }

    // Whether a key of the application's save is this manager's own, and means nothing on another device.
    static bool IsOwnKey(std::string_view key) { return key.starts_with("AndroidCloudSavePlatform."); }

private:
    Engine::Task<> Work();
    Engine::Task<> Save(const SavedGame& opened);
    // Both end with whether the device's progress is to be saved over the cloud's.
    Engine::Task<bool> Compare(const CloudProfile& cloud);
    Engine::Task<bool> ResolveConflict(const CloudProfile& cloud);
    Engine::Task<> GoOnWith(const CloudProfile& cloud);
    Engine::Task<> Pick();

    bool IsWorking() const { return m_working && !m_working->IsComplete(); }
    bool HasUserChanged() const;
    bool IsKnown(const ICloudSaveIdentifier& cloud) const;
    std::string NameProgress() const { return m_factory.NameProgress(m_factory.GetCurrentProfileData()); }

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    AndroidCloudSavePlatform m_platform;
    bool m_isAsked = false;
    std::optional<Engine::Task<>> m_working;
    std::optional<Engine::Task<bool>> m_resolving;
    std::optional<Engine::Task<>> m_picking;
};

} // namespace CloudSave
