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
    AndroidCloudSavePlatform(const ICloudSaveFactory& factory, GamesSdk& games) : m_factory(factory), m_games(games) {}

    struct Opened
    {
        SavedGame m_game;
        CloudProfile m_profile;
    };
    // None when the cloud can't be reached. Of two versions the one that is further stays.
    Engine::Task<std::optional<Opened>> Open();
    // In place of what was opened. Ends with whether it has succeeded.
    Engine::Task<bool> Save(const SavedGame& opened, const CloudProfile& profile) const;
    // What the player picks, if they do. They may delete it there, too.
    Engine::Task<std::optional<Opened>> Pick() const;
    // Ends with whether it has succeeded.
    Engine::Task<bool> Delete() const;

private:
    Opened Read(const SavedGame& game) const;
    bool IsUnmergedBetter(const SavedGame& original, const SavedGame& unmerged) const;

    const ICloudSaveFactory& m_factory;
    GamesSdk& m_games;
    std::int64_t m_playedBefore = 0; // This run, in seconds.
    bool m_hasOpened = false;
};

} // namespace CloudSave
