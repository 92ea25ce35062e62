#include "services/backend/calls/LoginTokens.h"

#include "packages/core/cryptography/Cryptography.h"
#include "services/backend/server/Ids.h"

#include <algorithm>

namespace Backend
{

std::string LoginTokens::Make(std::string_view seed) const
{
    const bool isOld = seed.find_first_not_of("0123456789") == std::string_view::npos;
    return isOld ? Sign(m_oldKey, seed) : m_tokens.Make(seed);
}

std::optional<LoginTokens::Origin> LoginTokens::FindOrigin(std::string_view token)
{
    if (const auto owner = m_tokens.OwnerOf(token))
        return Origin{*owner, std::string(Tokens::SeedOf(token))};
    const auto owner = FindOwnerOfOld(token);
    return owner ? std::optional<Origin>({*owner, OldSeed(*owner)}) : std::nullopt;
}

// Such a token doesn't say whose it is, so all that there can be are made once.
std::optional<std::int64_t> LoginTokens::FindOwnerOfOld(std::string_view token)
{
    constexpr std::size_t Length = 64;
    constexpr std::int64_t First = 1000;
    constexpr std::int64_t Last = 100'000;

    if (token.size() != Length)
        return std::nullopt;
    if (m_oldTokens.empty())
    {
        for (std::int64_t user = First; user <= Last; ++user)
            m_oldTokens.emplace_back(Make(OldSeed(user)), user);
        std::ranges::sort(m_oldTokens);
    }
    const auto found = std::ranges::lower_bound(m_oldTokens, std::pair(std::string(token), std::int64_t(0)));
    return found != m_oldTokens.end() && found->first == token ? std::optional(found->second) : std::nullopt;
}

} // namespace Backend
