#pragma once

#include "services/backend/calls/Accounts.h"

namespace Backend
{

// Which devices users play on, and where their notifications go.
class Devices
{
public:
    Devices(Database& database, Accounts& accounts, Routes& routes);

private:
    struct Device
    {
        std::string m_idType;
        std::string m_identifier;
    };
    Device DeviceOf(const Call& call);

    Engine::JsonDictionary Set(const Call& call);
    Engine::JsonDictionary RegisterPushToken(const Call& call);
    Engine::JsonDictionary FindUsers(const Call& call);

    Database& m_database;
    Accounts& m_accounts;
};

} // namespace Backend
