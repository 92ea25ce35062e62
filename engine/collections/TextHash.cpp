/*
 * Hashes text with a key drawn at random once per process. The text goes in as words of eight
 * bytes, the last of which also carries its length, and each word is mixed into the four numbers
 * of the state before Finish folds them into one.
 */
#include "engine/collections/TextHash.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <random>

namespace Engine
{

namespace
{

static_assert(std::endian::native == std::endian::little);

using Secret = std::array<std::uint32_t, 4>;

Secret DrawSecret()
{
    std::random_device entropy;
    Secret secret;
    std::ranges::generate(secret, [&entropy] { return entropy(); });
    return secret;
}

class SipHash
{
public:
    explicit SipHash(const std::array<std::uint64_t, 2>& key)
        : m_0(key[0] ^ 0x736F'6D65'7073'6575),
          m_1(key[1] ^ 0x646F'7261'6E64'6F6D),
          m_2(key[0] ^ 0x6C79'6765'6E65'7261),
          m_3(key[1] ^ 0x7465'6462'7974'6573)
    {
    }

    // The word goes in on both sides of the mixing, so the order of the words counts.
    void Add(std::uint64_t word)
    {
        m_3 ^= word;
        Mix();
        m_0 ^= word;
    }

    std::uint64_t Finish()
    {
        m_2 ^= 0xFF;
        for (int i = 0; i < 3; ++i)
            Mix();
        return m_0 ^ m_1 ^ m_2 ^ m_3;
    }

private:
    void Mix()
    {
        m_0 += m_1;
        m_2 += m_3;
        m_1 = std::rotl(m_1, 13) ^ m_0;
        m_3 = std::rotl(m_3, 16) ^ m_2;
        m_0 = std::rotl(m_0, 32);
        m_2 += m_1;
        m_0 += m_3;
        m_1 = std::rotl(m_1, 17) ^ m_2;
        m_3 = std::rotl(m_3, 21) ^ m_0;
        m_2 = std::rotl(m_2, 32);
    }

    std::uint64_t m_0;
    std::uint64_t m_1;
    std::uint64_t m_2;
    std::uint64_t m_3;
};

} // namespace

std::uint64_t HashText(std::string_view text)
{
    // Drawn at the first call and then kept, so hashes agree within a run but mustn't be stored
    // beyond it.
    static const auto s_key = std::bit_cast<std::array<std::uint64_t, 2>>(DrawSecret());

    SipHash hash(s_key);
    const std::uint64_t size = std::uint64_t(text.size()) << 56;
    std::uint64_t word = 0;
    for (; text.size() >= sizeof(word); text.remove_prefix(sizeof(word)))
    {
        std::memcpy(&word, text.data(), sizeof(word));
        hash.Add(word);
    }
    // At most 7 bytes are left, so they fill the low end and never touch the length in the top
    // byte: "abc" gives 0x0300000000636261. Of longer texts only the length modulo 256 is kept, 44
    // for 300.
    word = size;
    text.copy(reinterpret_cast<char*>(&word), text.size());
    hash.Add(word);
    return hash.Finish();
}

} // namespace Engine
