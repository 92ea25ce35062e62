#include "packages/core/cryptography/Cryptography.h"

#include <fstream>
#include <memory>
#include <stdexcept>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

namespace Core::Cryptography
{

namespace
{

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

template<std::size_t Size>
std::array<std::uint8_t, Size> Hmac(const EVP_MD* digest, std::string_view key, std::string_view data)
{
    std::array<std::uint8_t, Size> result;
    if (!HMAC(digest, key.data(), int(key.size()), Bytes(data), data.size(), result.data(), nullptr))
        throw std::runtime_error("The keyed hash is not available");
    return result;
}

} // namespace

std::array<std::uint8_t, 32> Sha256(std::string_view data)
{
    std::array<std::uint8_t, 32> digest;
    if (!EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_sha256(), nullptr))
        throw std::runtime_error("SHA-256 is not available");
    return digest;
}

std::array<std::uint8_t, 32> Sha256File(const std::filesystem::path& file)
{
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    std::ifstream stream(file, std::ios::binary);
    std::string chunk(0x10000, '\0');
    bool isGood = stream && context && EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr);
    while (isGood && !stream.eof())
    {
        stream.read(chunk.data(), std::streamsize(chunk.size()));
        isGood = !stream.bad() && EVP_DigestUpdate(context.get(), chunk.data(), std::size_t(stream.gcount()));
    }
    std::array<std::uint8_t, 32> digest;
    if (!isGood || !EVP_DigestFinal_ex(context.get(), digest.data(), nullptr))
        throw std::runtime_error("The file's SHA-256 can't be told");
    return digest;
}

std::array<std::uint8_t, 20> HmacSha1(std::string_view key, std::string_view data)
{
    return Hmac<20>(EVP_sha1(), key, data);
}

std::array<std::uint8_t, 32> HmacSha256(std::string_view key, std::string_view data)
{
    return Hmac<32>(EVP_sha256(), key, data);
}

bool AreEqual(std::string_view secret, std::string_view given)
{
    return secret.size() == given.size() && CRYPTO_memcmp(secret.data(), given.data(), secret.size()) == 0;
}

void FillRandom(std::span<std::uint8_t> bytes)
{
    if (RAND_bytes(bytes.data(), int(bytes.size())) != 1)
        throw std::runtime_error("The system gives no random numbers");
}

std::string ToHex(std::span<const std::uint8_t> bytes)
{
    std::string text;
    text.reserve(2 * bytes.size());
    for (const std::uint8_t byte : bytes)
    {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

} // namespace Core::Cryptography
