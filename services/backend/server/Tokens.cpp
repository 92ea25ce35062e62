#include "services/backend/server/Tokens.h"

#include "engine/text/ParseInteger.h"
#include "packages/core/cryptography/Cryptography.h"
#include "services/backend/server/Ids.h"

namespace Backend
{

namespace
{

constexpr char Separator = '.'; // Also between the user in a seed and what nobody can guess.

} // namespace

// A key of its own: what players have signed in other ways is no token.
Tokens::Tokens(std::string_view key, std::string_view purpose) : m_key(Sign(key, purpose)) {}

std::string Tokens::MakeSeed(std::int64_t user)
{
    return std::to_string(user) + Separator + MakeId();
}

std::string Tokens::Make(std::string_view seed) const
{
    return std::string(seed) + Separator + Sign(m_key, seed);
}

std::string_view Tokens::SeedOf(std::string_view token)
{
    return token.substr(0, token.rfind(Separator));
}

std::optional<std::int64_t> Tokens::OwnerOf(std::string_view token) const
{
    const std::string_view seed = SeedOf(token);
    return Core::Cryptography::AreEqual(Make(seed), token)
               ? Engine::ParseInteger<std::int64_t>(seed.substr(0, seed.find(Separator)))
               : std::nullopt;
}

} // namespace Backend
