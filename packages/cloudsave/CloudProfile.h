#pragma once

#include "engine/time/DateTime.h"
#include "packages/cloudsave/ICloudSaveFactory.h"
#include "packages/cloudsave/SaveVersion.h"

namespace CloudSave
{

// A version of the player's progress, as it lies in the cloud:
//
//     {"CloudIdentifier": {...}, "ProfileSaveData": "<Base64>", "TimeStamp": "12/18/2026 07:20:58"}
struct CloudProfile
{
    std::vector<std::uint8_t> m_profileSaveData = {};
    std::shared_ptr<ICloudSaveIdentifier> m_cloudIdentifier = {};
    Engine::DateTime m_lastSavedAt = {}; // In UTC.

    // The phone's present progress.
    static CloudProfile FromGame(const ICloudSaveFactory& factory);
    // Without the fields that are missing or damaged in the blob.
    static CloudProfile FromBlob(std::string_view blob, const ICloudSaveFactory& factory);

    // Only a valid profile can take the place of another one.
    bool IsValid() const { return m_cloudIdentifier && !m_profileSaveData.empty(); }
    SaveVersion ReadVersion() const;
    std::string CreateSaveBlob() const;
};

// For the log: how far the player has come, not what is saved.
std::string ToText(const CloudProfile& profile);

} // namespace CloudSave
