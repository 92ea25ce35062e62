#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Backend
{

// Secrets that say whose they are: "SEED.SIGNATURE". By the signature a token is known as one that was made here, even
// where the database is lost or an older copy of it is back. Seeds may be stored: without the key they make no token.
class Tokens
{
public:
    // Tokens of one purpose aren't valid for another.
    Tokens(std::string_view key, std::string_view purpose);

    // Another one each time.
    static std::string MakeSeed(std::int64_t user);
    std::string Make(std::string_view seed) const;
    static std::string_view SeedOf(std::string_view token);

    // For whom it was made. None when it wasn't made here.
    std::optional<std::int64_t> OwnerOf(std::string_view token) const;

private:
    const std::string m_key;
};

} // namespace Backend
