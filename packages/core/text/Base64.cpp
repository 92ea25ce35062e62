/*
 * Converts bytes to Base64 and back through OpenSSL; each result gets a buffer large enough first
 * and is cut to the length that was written.
 */
#include "packages/core/text/Base64.h"

#include <memory>
#include <stdexcept>

#include <openssl/evp.h>

namespace Core
{

std::string ToBase64(std::string_view bytes)
{
    // One more than the text needs, for the NUL that EVP_EncodeBlock appends: 4 bytes take 6 / 3 *
    // 4 + 1 = 9, cut to 8 below.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    const auto* from = reinterpret_cast<const unsigned char*>(bytes.data());
    text.resize(std::size_t(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), from, int(bytes.size()))));
    return text;
}

std::string FromBase64(std::string_view text)
{
    const std::unique_ptr<EVP_ENCODE_CTX, decltype(&EVP_ENCODE_CTX_free)> decoder(
        EVP_ENCODE_CTX_new(), EVP_ENCODE_CTX_free);
    EVP_DecodeInit(decoder.get());
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    auto* to = reinterpret_cast<unsigned char*>(bytes.data());
    const auto* from = reinterpret_cast<const unsigned char*>(text.data());
    int length = 0;
    int rest = 0;
    // Only a negative result is an error: EVP_DecodeUpdate also returns 0, when padding has ended
    // the data.
    if (EVP_DecodeUpdate(decoder.get(), to, &length, from, int(text.size())) < 0 ||
        EVP_DecodeFinal(decoder.get(), to + length, &rest) < 0)
        throw std::invalid_argument("The text is not in Base64");
    bytes.resize(std::size_t(length + rest));
    return bytes;
}

} // namespace Core
