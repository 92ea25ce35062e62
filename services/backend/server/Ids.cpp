#include "services/backend/server/Ids.h"

#include "packages/core/cryptography/Cryptography.h"

namespace Backend
{

std::string MakeId()
{
    std::array<std::uint8_t, 16> bytes;
    Core::Cryptography::FillRandom(bytes);
    return Core::Cryptography::ToHex(bytes);
}

std::string Digest(std::string_view text)
{
    return Core::Cryptography::ToHex(Core::Cryptography::Sha256(text));
}

std::string Sign(std::string_view key, std::string_view text)
{
    return Core::Cryptography::ToHex(Core::Cryptography::HmacSha256(key, text));
}

} // namespace Backend
