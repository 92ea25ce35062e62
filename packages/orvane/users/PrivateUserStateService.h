#pragma once

#include "packages/orvane/services/OnlineService.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{

// Where the device keeps its copy of the player's document.
class IPrivateUserStateLocalDataHandler
{
public:
    struct LocalData
    {
        std::string m_version;
        bool m_writtenToServer = false;
        std::optional<Engine::JsonDictionary> m_data;
    };

    virtual ~IPrivateUserStateLocalDataHandler() = default;
    virtual LocalData LoadLocalData() = 0;
    // Without data, the stored document stays.
    virtual void SaveLocalData(std::string_view version, bool writtenToServer, const Engine::JsonDictionary* data) = 0;
};

// In the default save.
class GenericPrivateUserStateLocalDataHandler : public IPrivateUserStateLocalDataHandler
{
public:
    static constexpr std::string_view StorageCurrentDataKey = "orvn:us:curr";
    static constexpr std::string_view StorageCurrentDataVersionKey = "orvn:us:ver";
    static constexpr std::string_view StorageCurrentSyncKey = "orvn:us:synced";

    LocalData LoadLocalData() override;
    void SaveLocalData(std::string_view version, bool writtenToServer, const Engine::JsonDictionary* data) override;
};

// Keeps one document of the player's the same on this device and on the back-end, and so on all of the player's
// devices. It can be changed at any time; Synchronise sends the changes, or gets the back-end's copy when there are
// none. When both sides changed, both copies stay until the caller chooses one:
//
//     if (!(co_await state.Synchronise(false)).m_success && state.ServerData())
//         co_await state.Resolve(ResolveChoice::Client);
//
// Call one Synchronise or Resolve at a time, and InitialiseLocalData before all others.
class PrivateUserStateService : public OnlineService
{
public:
    enum class SyncState
    {
        LocalOnly, // The back-end confirmed nothing in the last step.
        UpToDate,
        ConflictedLocal, // What came from the back-end differs from changes made here.
        ConflictedServer // The back-end has had other changes than those that it was sent.
    };
    enum class ResolveChoice
    {
        Client,
        Server
    };
    struct SynchroniseResult
    {
        bool m_success;
        SyncState m_syncState;
    };

    // Reads the device's copy; without a handler, from the default save.
    void InitialiseLocalData(std::unique_ptr<IPrivateUserStateLocalDataHandler> localDataHandler = {});

    // Null when there is no such value.
    const Engine::JsonValue* GetUserStateData(std::string_view key) const;
    void SetUserStateData(std::string key, Engine::JsonValue value);
    void DeleteUserStateData(std::string_view key);
    // Changes reach the device with the next Synchronise, or now.
    void StoreLocalDataLocally();

    // Forced, it drops what changed here since the back-end last agreed.
    Engine::Task<SynchroniseResult> Synchronise(bool force);
    // Only for a conflict.
    Engine::Task<SynchroniseResult> Resolve(ResolveChoice choice);

    // Stores the document as if the back-end had agreed to it.
    void ForceLocalWriteWithConfirmedSync();
    // Takes the document for the back-end's, as it is: the next Synchronise sends nothing, but gets that copy.
    void ResetDataRevisions() { m_confirmedRevision = m_revision; }
    // Whether there are no changes that the back-end has yet to agree to.
    bool AllDataRevisionsSynced() const { return m_revision == m_confirmedRevision; }

    SyncState CurrentSyncState() const { return m_syncState; }
    const Engine::JsonDictionary& LocalData() const { return m_localData; }
    const std::string& LocalDataKey() const { return m_localDataKey; }
    // The back-end's copy while there is a conflict. It may have none.
    const std::optional<Engine::JsonDictionary>& ServerData() const { return m_serverData; }

private:
    bool CheckInitialised() const;
    void Accept(std::string version, Engine::JsonDictionary data);
    SynchroniseResult Finish(SyncState state);

    Engine::Task<SynchroniseResult> Fetch(bool force);
    Engine::Task<SynchroniseResult> PerformUpdate(std::string_view path, std::string version);

    std::unique_ptr<IPrivateUserStateLocalDataHandler> m_localDataHandler;
    SyncState m_syncState = SyncState::LocalOnly;

    // The version is the back-end's name for the copy that a document goes back to.
    Engine::JsonDictionary m_localData;
    std::string m_localDataKey;
    std::optional<Engine::JsonDictionary> m_serverData;
    std::string m_serverDataKey;

    // Each change makes a new revision. What was stored, and what the back-end has agreed to, lag behind.
    int m_revision = 0;
    int m_storedRevision = 0;
    int m_confirmedRevision = 0;
};

} // namespace Orvane
