#pragma once

#include "engine/async/Task.h"
#include "engine/json/JsonValue.h"

#include <cstdint>
#include <functional>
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
    // Whether anybody has played here. Damage may have taken that part of the save alone.
    virtual bool HasProfile() const = 0;
    // Whether the player has won or spent anything in such data.
    virtual bool HasProgress(const std::vector<std::uint8_t>& profileData) const = 0;

    // Whether it wouldn't disturb the player.
    virtual bool CanStartAnew() const = 0;
    // Ends with whether the player goes on with the cloud's progress instead of this device's. The question closes once
    // it is no longer theirs: somebody else may have the device.
    virtual Engine::Task<bool>
    ShowConflictResolution(const CloudProfile& cloud, std::function<bool()> isStillTheirs) = 0;
    // Puts such data in the place of this device's progress. What was paid for there is the player's here, too.
    virtual void LoadProfile(const std::vector<std::uint8_t>& profileData) = 0;
    // This device's progress has grown out of such data, and is another player's from now on. What was paid for up to
    // then isn't theirs, and online they are somebody else.
    virtual void ChangePlayer(const std::vector<std::uint8_t>& formerData) = 0;
    // Whether the player has yet to become somebody else online: they do so when the game starts anew.
    virtual bool IsOnlineAsFormer() const = 0;
    // What was paid for in such data is the player's in this device's progress, too.
    virtual void AddOrders(const std::vector<std::uint8_t>& profileData) = 0;
    // Ends when the game has started anew with another progress.
    virtual Engine::Task<> StartAnew() = 0;
};

} // namespace CloudSave
