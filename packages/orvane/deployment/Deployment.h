#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane
{

// What one installation of the back-end shares with its clients, kept in a file that never leaves it:
//
//     {"server_url": "https://...", "app_key": "...", "app_secret": "<hexadecimal>", "client_constant":
//     "<hexadecimal>"}
struct Deployment
{
    using ClientConstant = std::array<std::uint8_t, 16>;

    std::string m_serverURL; // Without a '/' at the end.
    std::string m_appKey;
    std::vector<std::uint8_t> m_appSecret;
    ClientConstant m_clientConstant{};

    // With a key and secrets of its own.
    static Deployment Create(std::string serverURL);

    // A file that is missing or incomplete is a std::runtime_error.
    static Deployment Read(const std::filesystem::path& file);
    // Only the file's owner may read it.
    void Write(const std::filesystem::path& file) const;
};

// The key that both sides sign with: the secret's bytes up to the constant's length, each combined with the constant's,
// and zeros for the others; as hexadecimal text.
std::string SigningKey(const std::vector<std::uint8_t>& appSecret, const Deployment::ClientConstant& clientConstant);

// The hexadecimal HMAC-SHA1 of a message.
std::string Sign(std::string_view signingKey, std::string_view message);

} // namespace Orvane
