#pragma once

#include "packages/cloudsave/CloudProfile.h"
#include "packages/cloudsave/GamesSdk.h"

namespace CloudSave
{

// The application's one saved game.
class AndroidCloudSavePlatform
{
public:
    // Both have to outlive it.
    AndroidCloudSavePlatform(ICloudSaveFactory& factory, GamesSdk& games) : m_factory(factory), m_games(games) {}

    struct Opened
    {
        SavedGame m_game;
        CloudProfile m_profile;
    };
    // None when the cloud can't be reached. Of versions that were saved at the same time, the one stays that has grown
    // out of the other, or is further.
    Engine::Task<std::optional<Opened>> Open();
    // In place of what was opened. Ends with what the cloud has now; none when it couldn't be saved.
    Engine::Task<std::optional<SavedGame>> Save(SavedGame opened, const CloudProfile& profile) const;
    // What the player picks, if they do. They may delete it there, too.
    Engine::Task<std::optional<Opened>> Pick() const;
    // Ends with whether it has succeeded.
    Engine::Task<bool> Delete() const;

private:
    Opened Read(const SavedGame& game) const;

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    std::int64_t m_playedBefore = 0; // This run, in seconds.
    bool m_hasOpened = false;
};

} // namespace CloudSave
