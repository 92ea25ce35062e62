#include "packages/orvane/users/PrivateUserStateService.h"

#include "engine/json/JSON.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"
#include "packages/orvane/core/LogID.h"

namespace Orvane
{

using Core::DefaultSave;
using Engine::JsonDictionary;
using Engine::Task;

// ---- The device's copy ---------------------------------------------------------------------------------------------

IPrivateUserStateLocalDataHandler::LocalData GenericPrivateUserStateLocalDataHandler::LoadLocalData()
{
    DefaultSave& save = DefaultSave::Instance();
    LocalData local{
        .m_version = save.GetString(StorageCurrentDataVersionKey, ""),
        .m_writtenToServer = save.GetBool(StorageCurrentSyncKey, false),
        .m_data = {}};
    Engine::JsonValue json = Core::ReadForeignJson(save.GetString(StorageCurrentDataKey, ""));
    if (auto* data = json.As<JsonDictionary>())
        local.m_data = std::move(*data);
    return local;
}

void GenericPrivateUserStateLocalDataHandler::SaveLocalData(
    std::string_view version, bool writtenToServer, const JsonDictionary* data)
{
    DefaultSave& save = DefaultSave::Instance();
    save.SetString(StorageCurrentDataVersionKey, version);
    if (data)
        save.SetString(StorageCurrentDataKey, Engine::JSON::Serialise(*data));
    save.SetBool(StorageCurrentSyncKey, writtenToServer);
    save.Save();
}

void PrivateUserStateService::InitialiseLocalData(std::unique_ptr<IPrivateUserStateLocalDataHandler> localDataHandler)
{
    m_localDataHandler =
        localDataHandler ? std::move(localDataHandler) : std::make_unique<GenericPrivateUserStateLocalDataHandler>();
    IPrivateUserStateLocalDataHandler::LocalData local = m_localDataHandler->LoadLocalData();
    if (!local.m_data)
        return;
    m_localDataKey = std::move(local.m_version);
    m_localData = *std::move(local.m_data);
    m_revision = m_storedRevision = m_confirmedRevision + (local.m_writtenToServer ? 0 : 1);
}

void PrivateUserStateService::StoreLocalDataLocally()
{
    if (!CheckInitialised())
        return;
    m_localDataHandler->SaveLocalData(
        m_localDataKey, AllDataRevisionsSynced(), m_revision == m_storedRevision ? nullptr : &m_localData);
    m_storedRevision = m_revision;
}

// ---- The document --------------------------------------------------------------------------------------------------

bool PrivateUserStateService::CheckInitialised() const
{
    if (!m_localDataHandler)
        Core::Log::Error(LogID::ORVANE, "Please call InitialiseLocalData() first before calling Synchronise()!");
    return m_localDataHandler != nullptr;
}

const Engine::JsonValue* PrivateUserStateService::GetUserStateData(std::string_view key) const
{
    return CheckInitialised() ? m_localData.Find(key) : nullptr;
}

void PrivateUserStateService::SetUserStateData(std::string key, Engine::JsonValue value)
{
    if (!CheckInitialised())
        return;
    m_localData[std::move(key)] = std::move(value);
    ++m_revision;
}

void PrivateUserStateService::DeleteUserStateData(std::string_view key)
{
    if (CheckInitialised() && m_localData.Remove(key))
        ++m_revision;
}

void PrivateUserStateService::ForceLocalWriteWithConfirmedSync()
{
    m_confirmedRevision = ++m_revision;
    StoreLocalDataLocally();
}

// ---- Both copies ---------------------------------------------------------------------------------------------------

PrivateUserStateService::SynchroniseResult PrivateUserStateService::Finish(SyncState state)
{
    m_syncState = state;
    return {state == SyncState::UpToDate, state};
}

void PrivateUserStateService::Accept(std::string version, JsonDictionary data)
{
    m_localDataKey = std::move(version);
    m_localData = std::move(data);
    m_serverDataKey.clear();
    m_serverData.reset();
    ForceLocalWriteWithConfirmedSync();
}

Task<PrivateUserStateService::SynchroniseResult> PrivateUserStateService::Synchronise(bool force)
{
    if (!CheckInitialised())
        co_return SynchroniseResult{false, m_syncState};
    m_syncState = SyncState::LocalOnly;
    co_return co_await (
        force || AllDataRevisionsSynced() ? Fetch(force) : PerformUpdate("/user/state/update", m_localDataKey));
}

Task<PrivateUserStateService::SynchroniseResult> PrivateUserStateService::Fetch(bool force)
{
    const int revision = m_revision;
    const Response response = co_await Post("/user/state/load", Request::RequireAuth, {{"state", ""}});
    const auto* state = response.Find<JsonDictionary>("state");
    if (!state)
        co_return Finish(SyncState::LocalOnly);

    const auto* version = state->Find<std::string>("version");
    const auto* data = state->Find<JsonDictionary>("data");
    const bool hasServerCopy = version && data;
    // Changes that were made meanwhile are nobody's to drop.
    if (m_revision == revision && (force || hasServerCopy))
    {
        Accept(hasServerCopy ? *version : std::string(), hasServerCopy ? *data : JsonDictionary());
        co_return Finish(SyncState::UpToDate);
    }
    if (hasServerCopy ? *version == m_localDataKey : m_localData.Empty())
        co_return Finish(SyncState::UpToDate);

    m_serverDataKey = hasServerCopy ? *version : std::string();
    m_serverData = hasServerCopy ? std::optional(*data) : std::nullopt;
    co_return Finish(SyncState::ConflictedLocal);
}

Task<PrivateUserStateService::SynchroniseResult>
PrivateUserStateService::PerformUpdate(std::string_view path, std::string version)
{
    StoreLocalDataLocally();
    const int revision = m_revision;
    JsonDictionary state{{"version", std::move(version)}, {"data", m_localData}};
    const Response response = co_await Post(path, Request::RequireAuth, {{"state", std::move(state)}});
    const auto* accepted = response.Find<JsonDictionary>("state");
    if (const auto* newVersion = accepted ? accepted->Find<std::string>("version") : nullptr)
    {
        m_localDataKey = *newVersion;
        m_serverDataKey.clear();
        m_serverData.reset();
        m_confirmedRevision = revision; // What changed since then waits for the next time.
        StoreLocalDataLocally();
        co_return Finish(SyncState::UpToDate);
    }

    const auto* conflict = response.Find<JsonDictionary>("conflict");
    if (!conflict)
        co_return Finish(SyncState::LocalOnly);
    m_serverDataKey = conflict->Get<std::string>("version");
    m_serverData = conflict->Get<JsonDictionary>("data");
    co_return Finish(SyncState::ConflictedServer);
}

Task<PrivateUserStateService::SynchroniseResult> PrivateUserStateService::Resolve(ResolveChoice choice)
{
    const bool hasConflict = m_syncState == SyncState::ConflictedLocal || m_syncState == SyncState::ConflictedServer;
    if (!CheckInitialised() || !hasConflict)
        co_return SynchroniseResult{false, m_syncState};
    if (choice == ResolveChoice::Server)
    {
        Accept(m_serverDataKey, m_serverData.value_or(JsonDictionary()));
        co_return Finish(SyncState::UpToDate);
    }
    co_return co_await PerformUpdate("/user/state/resolve", m_serverDataKey);
}

} // namespace Orvane
