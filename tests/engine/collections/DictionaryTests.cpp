#include "engine/collections/Dictionary.h"

#include <array>
#include <bit>
#include <ctime>

#include <gtest/gtest.h>

namespace
{

// As many as wanted have the same std::hash, which is a MurmurHash64A here.
std::string MakeCollidingText(std::uint64_t number)
{
    constexpr std::uint64_t Factor = 0xC6A4'A793'5BD1'E995;
    constexpr std::uint64_t Inverse = 0x5F7A'0EA7'E59B'19BD;
    constexpr std::uint64_t Start = 0xC70F'6907 ^ 16 * Factor;
    const auto fold = [](std::uint64_t value) { return value ^ value >> 47; };
    const std::array words{number, fold(Start ^ fold(number * Factor) * Factor) * Inverse};
    const auto bytes = std::bit_cast<std::array<char, sizeof(words)>>(words);
    return {bytes.begin(), bytes.end()};
}

} // namespace

// A request of 250 KB with such keys held a thread of the back-end up for more than half a second.
TEST(DictionaryTest, IsFastWhoeverHasChosenTheKeys)
{
    constexpr std::size_t Count = 100'000;
    ASSERT_EQ(std::hash<std::string>()(MakeCollidingText(1)), std::hash<std::string>()(MakeCollidingText(2)));

    const std::clock_t begin = std::clock();
    Engine::Dictionary<std::string, std::size_t> dictionary;
    for (std::size_t i = 0; i < Count; ++i)
        dictionary[MakeCollidingText(i)] = i;
    EXPECT_EQ(dictionary.Count(), Count);
    EXPECT_LT(std::clock() - begin, 2 * CLOCKS_PER_SEC);
}
