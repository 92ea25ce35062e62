#pragma once

#include "packages/cloudsave/SaveVersion.h"

#include <optional>

namespace CloudSave
{

// What a phone knows of its progress and the cloud's. It lies in the application's save, and so gets to the disk
// together with the progress, or not at all.
struct SyncRecord
{
    SaveVersion m_version;                   // Of this phone's progress.
    std::optional<VersionVector> m_uploaded; // All progress that the cloud may have of this phone. Older versions of
                                             // the application have written none.
    std::string m_copy;                      // The cloud's save that this phone has saved or loaded last, summed up.
    std::string m_user;                      // Whose progress it is. Empty until somebody is signed in.
    bool m_isLent = false;                   // A copy of another person's, until theirs comes from the cloud.
    std::string m_phone;                     // This phone's name in versions.

    static SyncRecord Read();
    static SyncRecord ReadFrom(Core::KeyValueSave& save);
    void Write() const;
    bool operator==(const SyncRecord&) const = default;
    // The application's save, to the disk.
    static void BeginSaving();
    // Whether a key of the application's save is one of these, and means nothing on another phone.
    static bool IsOwnKey(std::string_view key) { return key.starts_with("AndroidCloudSavePlatform."); }

    // Whether another run of this phone's has counted the same in the cloud's save, for something else.
    bool HasRepeatedCounts(const SaveVersion& cloud) const;
};

} // namespace CloudSave
