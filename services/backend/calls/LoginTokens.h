#pragma once

#include "services/backend/server/Tokens.h"

#include <vector>

namespace Backend
{

// The secrets by which players without any other login sign in. Phones still have some that were made of the user's
// number alone, and are nothing but its signature.
class LoginTokens
{
public:
    explicit LoginTokens(std::string_view key) : m_tokens(key, "login"), m_oldKey(key) {}

    static std::string OldSeed(std::int64_t user) { return std::to_string(user); }
    std::string Make(std::string_view seed) const;

    struct Origin
    {
        std::int64_t m_user; // For whom it was made.
        std::string m_seed;
    };
    // None when the token wasn't made here.
    std::optional<Origin> FindOrigin(std::string_view token);

private:
    std::optional<std::int64_t> FindOwnerOfOld(std::string_view token);

    const Tokens m_tokens;
    const std::string m_oldKey;
    std::vector<std::pair<std::string, std::int64_t>> m_oldTokens; // Listed when they are needed.
};

} // namespace Backend
