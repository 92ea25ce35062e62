#pragma once

#include "apps/play/PlayOptions.h"
#include "apps/play/Time.h"
#include "engine/files/FolderLock.h"
#include "game/utils/PlayerId.h"
#include "packages/orvane/deployment/Deployment.h"
#include "services/backend/server/LocalServer.h"
#include "services/rooms/server/LocalServer.h"

#include <filesystem>

// The rooms and the back-end that the game is played with, inside the process or elsewhere, and what follows from where
// they are: who the player is there, and in which folders things are kept.
class Servers
{
public:
    // Both have to outlive it.
    Servers(const PlayOptions& options, const Time& time);

    void Update() { m_rooms.Update(); }

    Rooms::Connector Connector();
    const std::optional<Orvane::Deployment>& BackEnd() const { return m_backEnd; }
    Game::PlayerId UserId() const;

    // Empty for what nobody keeps.
    std::filesystem::path DataFolder() const;
    std::filesystem::path PhoneFolder() const;
    std::filesystem::path AccountFolder() const;

private:
    std::optional<Orvane::Deployment> OpenBackEnd(const Time& time);
    std::optional<Engine::FolderLock> LockData() const;
    std::filesystem::path ForBackEnd(const std::filesystem::path& folder) const;

    const PlayOptions& m_options;
    Rooms::LocalServer m_rooms;
    std::optional<Backend::LocalServer> m_ownBackEnd;
    const std::optional<Orvane::Deployment> m_backEnd;
    const std::optional<Engine::FolderLock> m_dataLock;
};
