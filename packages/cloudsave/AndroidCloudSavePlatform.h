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
        std::string m_user; // Whose it is.
        SavedGame m_game;
        CloudProfile m_profile;
        CloudProfile m_other = {}; // Was saved at the same time, and has gone from the cloud now.
    };
    // None when the cloud can't be reached, or is another person's by then. Of versions that were saved at the same
    // time, the one stays that has grown out of the other, or is further.
    Engine::Task<std::optional<Opened>> Open();
    // In place of what was opened. Ends with what the cloud has now; none when it couldn't be saved.
    Engine::Task<std::optional<SavedGame>> Save(SavedGame opened, const CloudProfile& profile) const;
    // What the player picks, if they do. They may delete it there, too.
    Engine::Task<std::optional<Opened>> Pick() const;
    // Ends with whether it has succeeded.
    Engine::Task<bool> Delete() const;

private:
    Opened Read(std::string user, const SavedGame& game) const;

    ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    std::string m_player;
    std::int64_t m_playedBefore = 0; // By them, in seconds, before this run.
};

} // namespace CloudSave
