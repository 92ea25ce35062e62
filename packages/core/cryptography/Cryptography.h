#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

// What is signed, compared by digest or must not be guessed.
namespace Core::Cryptography
{

std::array<std::uint8_t, 32> Sha256(std::string_view data);
std::array<std::uint8_t, 32> Sha256File(const std::filesystem::path& file);
std::array<std::uint8_t, 20> HmacSha1(std::string_view key, std::string_view data);
std::array<std::uint8_t, 32> HmacSha256(std::string_view key, std::string_view data);

// In a time that doesn't tell how much of them is the same.
bool AreEqual(std::string_view secret, std::string_view given);

// For keys, tokens and nonces.
void FillRandom(std::span<std::uint8_t> bytes);

// Two lower-case digits a byte.
std::string ToHex(std::span<const std::uint8_t> bytes);

} // namespace Core::Cryptography
