#pragma once

#include "packages/cloudsave/AndroidCloudSavePlatform.h"

#include <optional>

namespace CloudSave
{

// Mirrors the player's progress to the cloud, for their next phone. Where another phone has been there meanwhile, the
// player chooses, once, which progress to go on with; the other one's stays with its phone until it asks there.
//
// It never saves over a copy that this device doesn't know: that it has neither saved itself nor settled. The copies it
// knows are remembered in the application's save, though not carried to other devices by it.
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

    bool HasUserChanged() const;
    bool IsKnown(const ICloudSaveIdentifier& cloud) const;

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    AndroidCloudSavePlatform m_platform;
    bool m_isAsked = false;
    std::optional<Engine::Task<>> m_working;
    std::optional<Engine::Task<bool>> m_resolving;
};

} // namespace CloudSave
