#pragma once

#include "engine/files/FolderLock.h"
#include "services/backend/server/Call.h"
#include "services/backend/server/Content.h"
#include "services/backend/server/FailureLog.h"
#include "services/backend/server/RecentNonces.h"
#include "services/backend/server/Seal.h"
#include "services/backend/server/Server.h"

namespace Backend
{

// What all threads of a server have in common. Each of them may use it at any time.
struct SharedState
{
    // Takes the folder, and makes what is missing there.
    SharedState(ServerSettings settings, const Engine::ClockSource& clock);

    std::filesystem::path DatabaseFile() const;
    Time Now() const;

    const ServerSettings m_settings;
    const Engine::ClockSource& m_clock;
    const std::optional<Engine::FolderLock> m_lock;
    const Orvane::Deployment m_deployment;
    const Seal m_seal{m_deployment};
    const std::vector<int> m_leastVersion;
    const Content m_content{m_settings.m_content};

    struct LoginKey
    {
        std::string m_text;
        bool m_isNew;
    };
    const LoginKey m_loginKey; // Not in the database, so that a copy of that alone lets nobody sign in.

    mutable RecentNonces m_nonces;
    mutable FailureLog m_failures;
};

std::vector<int> ParseVersion(std::string_view text);

} // namespace Backend
