#pragma once

#include "engine/json/JsonValue.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// One way to sign in to an account.
struct UserAuthService
{
    static constexpr std::string_view GUID = "guid"; // The anonymous identity that the back-end issues to a device.

    std::string m_type;
    std::string m_id;
    std::string m_token; // Proves it; never shown or logged.
};

// An account of the back-end, as its answers describe it.
struct User
{
    // None when the account itself can't be read. One without a primary sign-in method can, but is no sound answer to
    // a sign-in.
    static std::optional<User> Load(const Engine::JsonDictionary& data);

    bool IsAuthenticated() const { return !m_sessionId.empty(); }
    bool IsAnonymous() const;
    bool HasAuthService(std::string_view type) const;
    const UserAuthService* PrimaryAuthService() const;

    std::int64_t m_orvaneId = 0;
    std::string m_alias; // Shown to players.
    std::string m_name;
    std::string m_sessionId; // Of the last sign-in.
    bool m_hasApp = false;
    std::vector<UserAuthService> m_authServices;
    std::optional<std::size_t> m_primaryAuthService; // Its place among them.
};

} // namespace Orvane
