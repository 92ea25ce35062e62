#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

namespace CloudSave
{

// A saved game, as the phone's games service has it.
struct SavedGame
{
    std::string m_version; // Another one after each change. Empty as long as nobody has saved.
    std::string m_description;
    std::string m_data;
    std::int64_t m_playedSeconds = 0; // In all.
    std::string m_coverImage = {};    // A PNG file.
};

// The phone's games service: the account that the person is signed in to, and saved games, which all their phones have
// in common. Each answer comes once, in a later frame; without a value when the service can't be reached.
class GamesSdk
{
public:
    virtual ~GamesSdk() = default;

    virtual void Authenticate(std::function<void(bool isSignedIn)> onComplete) = 0;
    // Empty while nobody is signed in.
    virtual std::string UserId() const = 0;

    // Two phones may have saved at the same time. Then one version has to be chosen, and the other goes.
    using Resolver = std::function<bool(const SavedGame& original, const SavedGame& unmerged)>; // True for the latter.
    using OnGame = std::function<void(std::optional<SavedGame>)>;
    virtual void OpenSavedGame(const std::string& name, Resolver resolve, OnGame onOpened) = 0;
    // The game is one that was opened, with new content. It comes back as it is saved now.
    virtual void CommitSavedGame(const std::string& name, SavedGame game, OnGame onSaved) = 0;

    // Shows the saved game to the person, who may pick or delete it. None when it wasn't picked.
    virtual void ShowSavedGame(const std::string& title, const std::string& name, OnGame onPicked) = 0;
    virtual void DeleteSavedGame(const std::string& name, std::function<void(bool isDeleted)> onComplete) = 0;
};

} // namespace CloudSave
