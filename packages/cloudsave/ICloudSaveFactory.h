#pragma once

#include "engine/async/Task.h"
#include "engine/json/JsonValue.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace CloudSave
{

struct CloudProfile;

// Sums up how far a player has come.
class ICloudSaveIdentifier
{
public:
    virtual ~ICloudSaveIdentifier() = default;

    // 0 for the same progress, more when this one is further.
    virtual int CompareTo(const ICloudSaveIdentifier& other) const = 0;
    virtual Engine::JsonDictionary ToDictionary() const = 0;
    virtual void PopulateFromData(const Engine::JsonDictionary& data) = 0;
};

// What a game brings along: its progress, and the way to ask the player.
class ICloudSaveFactory
{
public:
    virtual ~ICloudSaveFactory() = default;

    // Null as long as there is no progress that could be saved.
    virtual std::unique_ptr<ICloudSaveIdentifier> CreateIdentifierFromGame() const = 0;
    virtual std::unique_ptr<ICloudSaveIdentifier> CreateBlankIdentifier() const = 0;
    // All of it, as Core::KeyValueSave writes it.
    virtual std::vector<std::uint8_t> GetCurrentProfileData() const = 0;
    // What the phone shows of the saved game: a text, a picture as a PNG file, and a title above them.
    virtual std::string GetSaveDescription() const = 0;
    virtual std::string GetAndroidSaveImage() const = 0;
    virtual std::string GetAndroidPopupTitle() const = 0;
    // A short name for the progress in such data: the same one as long as the player has done nothing.
    virtual std::string NameProgress(const std::vector<std::uint8_t>& profileData) const = 0;

    // Ends when the game may start anew without disturbing the player.
    virtual Engine::Task<> WaitForQuietMoment() const = 0;
    // Ends with whether the player goes on with the cloud's progress instead of this device's.
    virtual Engine::Task<bool> ShowConflictResolution(const CloudProfile& cloud) = 0;
    // Puts the cloud's progress in the place of this device's, at once. Ends when the game has started anew with it.
    virtual Engine::Task<> LoadProfile(const CloudProfile& cloud) = 0;
};

} // namespace CloudSave
