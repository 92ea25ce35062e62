/*
 * Pins down the bytes that the serializer writes for each kind of value, the other forms it
 * accepts and the data it refuses. The chunk tests build on that: a chunk hands back its loaded
 * bytes until its dictionary really changes or encoding is forced. Most checks compare hexadecimal
 * text, and damaged input must end in the serializer's own exception.
 */
#include "engine/text/Format.h"
#include "packages/core/keyvaluesave/KVSChunk.h"
#include "packages/core/keyvaluesave/KVSList.h"
#include "packages/core/keyvaluesave/KVSSerializer.h"
#include "packages/core/text/StringUtils.h"

#include <gtest/gtest.h>

using namespace Core;
using Core::StringUtils::HexToByteArray;
using Engine::DateTime;

namespace
{

using Bytes = std::vector<std::uint8_t>;

std::string ToHex(std::span<const std::uint8_t> bytes)
{
    std::string text;
    for (const std::uint8_t byte : bytes)
        text += Engine::Format("{0:x2}", byte);
    return text;
}

// The single key "a" gives all these dictionaries the same leading bytes, so the expected texts
// need to list only the value's pair.
KVSDictionary One(KVSValue value)
{
    KVSDictionary dictionary;
    dictionary.Put("a", std::move(value));
    return dictionary;
}

// Each pass wraps one more dictionary around the rest. The loop starts at 1 because the innermost,
// empty one counts too: a depth of 1 gives that one alone.
std::string Nested(std::size_t depth)
{
    std::string hex;
    for (std::size_t i = 1; i < depth; ++i)
        hex += "9181a16192d20000000d";
    return hex + "9180";
}

} // namespace

TEST(KVSSerializerTest, EachKindHasItsOwnBytes)
{
    // Ticks are added to the seconds, also before the epoch: -1 second and 5'000'000 ticks is a
    // time between one second before the epoch and the epoch itself.
    const auto utc = [](std::int64_t seconds, std::int64_t ticks = 0)
    { return DateTime(DateTime::UnixEpochTicks + seconds * DateTime::TicksPerSecond + ticks, DateTime::Kind::Utc); };
    const auto list = std::make_shared<KVSList>();
    list->AddInt(1);
    list->AddString("b");

    // The pair behind the key: the kind, then the value.
    const std::pair<KVSValue, std::string_view> cases[] = {
        {true, "d20000000091c3"},
        {std::uint8_t(200), "d20000000191ccc8"},
        {std::int16_t(-200), "d20000000291d1ff38"},
        {std::uint16_t(65535), "d20000000391cdffff"},
        {5, "d2000000049105"},
        {-32, "d20000000491e0"},
        {4'000'000'000U, "d20000000591ceee6b2800"},
        {std::int64_t(-5'000'000'000), "d20000000691d3fffffffed5fa0e00"},
        {~std::uint64_t(0), "d20000000791cfffffffffffffffff"},
        {2.0F, "d20000000891ca40000000"},
        {-0.0, "d20000000991cb8000000000000000"},
        {Decimal("-1.50"), "d20000000a91a52d312e3530"},
        {std::optional<std::string>("hi"), "d20000000b91a26869"},
        {std::optional<std::string>(), "d20000000b91c0"},
        {utc(1), "d20000000c91d6ff00000001"},
        {utc(1, 1), "d20000000c91d7ff0000019000000001"},
        {utc(-1, 5'000'000), "d20000000c91c70cff1dcd6500ffffffffffffffff"},
        {std::make_shared<KVSDictionary>(), "d20000000d9180"},
        {list, "d20000000e919292d200000004910192d20000000b91a162"},
    };
    for (const auto& [value, expected] : cases)
    {
        const Bytes bytes = KVSSerializer::Serialize(One(value));
        EXPECT_EQ(ToHex(bytes), "9181a16192" + std::string(expected)) << KindName(value);
        // Writing what was read must give the same bytes. This also shows that the kind survives,
        // since an equal number of another kind is written differently.
        EXPECT_EQ(KVSSerializer::Serialize(KVSSerializer::Deserialize(bytes)), bytes) << KindName(value);
    }
    EXPECT_EQ(ToHex(KVSSerializer::Serialize({})), "9180");
}

TEST(KVSSerializerTest, CompressesFrom64Bytes)
{
    // Around the text are 12 bytes and, from 32 on, two for its length.
    const Bytes plain = KVSSerializer::Serialize(One(std::optional(std::string(63 - 13, 'x'))));
    // The largest size that is still written as it is: 50 characters and 13 bytes around them.
    EXPECT_EQ(plain.size(), 63);

    // One character more reaches 64 bytes. The repeated letter shrinks well, and the result opens
    // with other bytes than the plain form does.
    const Bytes compressed = KVSSerializer::Serialize(One(std::optional(std::string(64 - 13, 'x'))));
    EXPECT_LT(compressed.size(), 50);
    EXPECT_EQ(ToHex(compressed).substr(0, 10), "92d46240c6");
    EXPECT_EQ(KVSSerializer::Deserialize(compressed).GetString("a", ""), std::string(51, 'x'));
}

TEST(KVSSerializerTest, ReadsOtherFormsOfTheSameData)
{
    // On the left is what is read, on the right what the serializer makes of it when it writes it
    // again. Foreign forms are thus accepted but do not survive a rewrite.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"c0", "9180"},
        {"90", "9180"},
        {"91c0", "9180"},
        {"9181a16192049105", "9181a16192d2000000049105"},
        {"9181a161920491d30000000000000005", "9181a16192d2000000049105"},
        {"9181a161920492050c", "9181a16192d2000000049105"},
        {"9181a161920490", "9181a16192d2000000049100"},
        {"9181a16192089102", "9181a16192d20000000891ca40000000"},
        {"9181a161920d91c0", "9181a16192d20000000d9180"},
        {"9181a16192d20000000f9107", "9181a161c0"},
        {"9181a16192ff9107", "9181a161c0"},
        {"9181a1619204c0", "9181a161c0"},
    };
    for (const auto& [hex, expected] : cases)
        EXPECT_EQ(ToHex(KVSSerializer::Serialize(KVSSerializer::Deserialize(HexToByteArray(hex)))), expected) << hex;
}

TEST(KVSSerializerTest, RefusesWhatIsNoSaveData)
{
    // The last case puts one dictionary around a nesting of the greatest depth and so exceeds the
    // limit by exactly one.
    const std::string cases[] = {
        "",
        "05",
        "9105",
        "9181a161930491050c",                           // A value is a pair.
        "9181a161920191cd0100",                         // 256 is no byte.
        "9181a161920491a135",                           // Nor is a text a number.
        "9181a161920a91a378797a",                       // "xyz" as a decimal.
        "9181a161920c91c70cff000000007fffffffffffffff", // A time after the end of time.
        "91dfffffffff",                                 // Four billion keys that are not there.
        "92c70362cd0400c60000000100",                   // A block that claims more than it can hold.
        "92d66240000000c60000000100",                   // Lengths that are none.
        "91d66200000040",                               // No blocks at all.
        "9181a16192d20000000d" + Nested(KVSSerializer::MaximumDepth),
    };
    for (const std::string& hex : cases)
        EXPECT_THROW(KVSSerializer::Deserialize(HexToByteArray(hex)), KVSSerializerException) << hex;
}

TEST(KVSSerializerTest, SurvivesAnyDamagedBit)
{
    KVSDictionary nested;
    nested.SetDateTime("time", DateTime(DateTime::UnixEpochTicks + 1, DateTime::Kind::Utc));
    nested.SetDecimal("decimal", Decimal("1.5"));
    nested.GetList("list", true)->AddInt(70000);
    const Bytes plain = KVSSerializer::Serialize(nested);
    nested.SetString("text", std::string(100, 'x'));
    const Bytes compressed = KVSSerializer::Serialize(nested);

    for (const Bytes& sound : {plain, compressed})
        for (std::size_t i = 0; i < sound.size() * 8; ++i)
        {
            Bytes bytes = sound;
            // Flips a single bit in a fresh copy: for i = 10 that is bit 2 of byte 1.
            bytes[i / 8] ^= std::uint8_t(1 << i % 8);
            try
            {
                // Damaged data may still be readable, and then it must be writable too. Any
                // exception but the serializer's own escapes and fails the test.
                KVSSerializer::Serialize(KVSSerializer::Deserialize(bytes));
            }
            catch (const KVSSerializerException&)
            {
            }
        }
}

TEST(KVSSerializerTest, WritesNothingThatItWouldNotRead)
{
    const Bytes deepest = HexToByteArray(Nested(KVSSerializer::MaximumDepth));
    KVSDictionary dictionary = KVSSerializer::Deserialize(deepest);
    EXPECT_EQ(
        ToHex(KVSSerializer::Serialize(KVSSerializer::Deserialize(KVSSerializer::Serialize(dictionary)))),
        ToHex(KVSSerializer::Serialize(dictionary)));
    // One more level than the reader accepts. The writer must refuse it, or a save could be
    // written that never loads again.
    EXPECT_THROW(
        KVSSerializer::Serialize(One(std::make_shared<KVSDictionary>(std::move(dictionary)))), KVSSerializerException);
}

TEST(KVSChunkTest, EncodesOnlyWhatChanged)
{
    KVSChunk chunk;
    EXPECT_FALSE(chunk.IsModified());
    EXPECT_EQ(ToHex(chunk.ToBytes(false)), "9180");

    // Loaded bytes are kept as they are, however they were written.
    const Bytes foreign = HexToByteArray("9181a16192049105");
    chunk.Load(foreign);
    EXPECT_EQ(chunk.ToBytes(false), foreign);
    chunk.Load(chunk.ToBytes(false));
    // The value is the same as before, so the chunk counts as unchanged and still returns the
    // foreign bytes. Only the forced call below encodes them anew.
    chunk.Data().SetInt("a", 5);
    EXPECT_EQ(chunk.ToBytes(false), foreign);
    EXPECT_EQ(ToHex(chunk.ToBytes(true)), "9181a16192d2000000049105");

    chunk.Data().SetInt("a", 6);
    // A failed load leaves the chunk as it was: the 6 is still there, and still waits to be
    // written. Encoding it then clears the mark.
    EXPECT_THROW(chunk.Load(HexToByteArray("9105")), KVSSerializerException);
    EXPECT_TRUE(chunk.IsModified());
    EXPECT_EQ(ToHex(chunk.ToBytes(false)), "9181a16192d2000000049106");
    EXPECT_FALSE(chunk.IsModified());
}

TEST(KVSChunkTest, CustomBytesStayUntilAParserTakesThem)
{
    const Bytes bytes = HexToByteArray("9181a16192049105");
    KVSCustomChunk chunk;
    chunk.Load(bytes);
    // Without a parser there is no dictionary to encode, so even the forced call returns the raw
    // bytes.
    EXPECT_EQ(chunk.ToBytes(true), bytes);

    // From here on the parsed chunk answers for the content, and its changes show through the
    // custom chunk. Parsing as another type afterwards throws.
    chunk.Parse<KVSChunk>().Data().SetInt("a", 6);
    EXPECT_TRUE(chunk.IsModified());
    EXPECT_EQ(ToHex(chunk.ToBytes(false)), "9181a16192d2000000049106");
    EXPECT_THROW(chunk.Parse<KVSCustomChunk>(), KVSTypeException);
}
