#pragma once

#include "packages/orvane/users/AUserBasedService.h"
#include "packages/orvane/users/PrivateUserStateService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{

// Keeps the player's document, with the ways to sign in to the account, in a cloud store of the platform. A platform
// derives the class that knows the store, and adds it to the manager.
class CloudSaveService : public AUserBasedService
{
public:
    static constexpr std::string_view ProfileKey = "__PROFILE";

    struct Profile
    {
        std::string m_key;
        std::int32_t m_version = 0;
        Engine::JsonDictionary m_data;
    };

    void Start(OrvaneRequestManager& requestManager, IOnlineServiceManager& serviceManager) override;

    void WriteToCloud();

    // The cloud's copy, after the store reported that it differs.
    const std::optional<Profile>& ConflictedProfile() const { return m_conflictedProfile; }
    // Leaves the cloud's copy in place.
    void ResolveWithCloud();

    Engine::Event<const Profile&> OnConflict;

    std::int32_t m_version = 0; // Of what is written.

protected:
    virtual void WriteToCloud(const std::string& jsonData) = 0;
    // For the store's reports, by the name of the slot.
    void OnCloudDataConflicted(std::string_view key, std::string_view data);

private:
    void Write(const std::string& userStateKey, const Engine::JsonDictionary& data);

    const PrivateUserStateService* m_privateUserStateService = nullptr;
    std::optional<Profile> m_conflictedProfile;
};

} // namespace Orvane
