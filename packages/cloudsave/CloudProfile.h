#pragma once

#include "engine/time/DateTime.h"
#include "packages/cloudsave/ICloudSaveFactory.h"
#include "packages/cloudsave/SaveHistory.h"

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

    // What this device has now.
    static CloudProfile FromGame(const ICloudSaveFactory& factory);
    // Whatever is missing or damaged there, is missing here.
    static CloudProfile FromBlob(std::string_view blob, const ICloudSaveFactory& factory);

    // Only then it can take the place of another one.
    bool IsValid() const { return m_cloudIdentifier && !m_profileSaveData.empty(); }
    SaveHistory ReadHistory() const;
    std::string CreateSaveBlob() const;
};

} // namespace CloudSave
