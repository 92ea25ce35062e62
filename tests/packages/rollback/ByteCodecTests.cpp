#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"

#include <random>

#include <gtest/gtest.h>

using namespace Rollback;

namespace
{

using Bytes = std::vector<std::uint8_t>;

Bytes ToBytes(const ByteWriter& writer)
{
    return {writer.Written().begin(), writer.Written().end()};
}

enum class Small : std::uint8_t
{
    Value = 7
};
enum class Large
{
    Value = 7
};

} // namespace

TEST(ByteCodec, WritesTheseBytes)
{
    const struct
    {
        std::function<void(ByteWriter&)> m_write;
        Bytes m_expected;
    } cases[] = {
        {[](ByteWriter& w) { w.Write(true); }, {1}},
        {[](ByteWriter& w) { w.Write(Small::Value); }, {7}},
        {[](ByteWriter& w) { w.Write(Large::Value); }, {7, 0, 0, 0}},
        {[](ByteWriter& w) { w.Write(std::int16_t(-2)); }, {0xFE, 0xFF}},
        {[](ByteWriter& w) { w.Write(std::int64_t(0x0102030405060708)); }, {8, 7, 6, 5, 4, 3, 2, 1}},
        {[](ByteWriter& w) {
             w.Write(Engine::Vector3{1, 0, -2});
         },
         {0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0, 0xC0}},
        {[](ByteWriter& w) { w.WriteText("", TextForm::TwoBytes); }, {0, 0, 0, 0}},
        {[](ByteWriter& w) { w.WriteText("abc", TextForm::OneByte); }, {3, 0, 0, 0, 0x61, 0x62, 0x63}},
        {[](ByteWriter& w) { w.WriteText("abc", TextForm::TwoBytes); }, {3, 0, 0, 0, 0x61, 0, 0x62, 0, 0x63, 0}},
        {[](ByteWriter& w) { w.WriteText("aŁ", TextForm::OneByte); }, {2, 0, 0, 0, 0x61, 0x41}},
        {[](ByteWriter& w) {
             w.WriteArray<std::int32_t>(std::vector{1, 2});
         },
         {2, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0}},
    };
    for (const auto& test : cases)
    {
        ByteWriter writer(64);
        test.m_write(writer);
        EXPECT_EQ(ToBytes(writer), test.m_expected);
    }
}

TEST(ByteCodec, TextsComeBackAsTheirFormKeepsThem)
{
    for (const std::string text : {"", "plain", "Zoë", "たろう 🎱"})
    {
        ByteWriter writer(8, 1024);
        writer.WriteText(text, TextForm::TwoBytes);
        ByteReader reader(writer.Written());
        EXPECT_EQ(reader.ReadText(TextForm::TwoBytes), text);
    }
    ByteWriter writer(64);
    writer.WriteText("ÿŁ", TextForm::OneByte);
    ByteReader reader(writer.Written());
    EXPECT_EQ(reader.ReadText(TextForm::OneByte), "ÿA");
}

TEST(ByteCodec, NothingGoesPastTheEnd)
{
    Bytes bytes(4);
    ByteWriter writer(bytes);
    writer.Write(1);
    EXPECT_THROW(writer.Write(std::uint8_t(1)), std::overflow_error);
    EXPECT_THROW(writer.WriteText("a", TextForm::OneByte), std::overflow_error);
    EXPECT_EQ(ToBytes(writer), (Bytes{1, 0, 0, 0}));

    const Bytes seven(7, 0xFF); // As a count, more than anybody can allocate.
    ByteReader reader(seven);
    EXPECT_THROW(reader.Read<std::int64_t>(), std::overflow_error);
    EXPECT_EQ(reader.Position(), 0U);
    EXPECT_THROW(reader.ReadText(TextForm::TwoBytes), std::overflow_error);
    std::vector<std::int32_t> items;
    EXPECT_THROW(ByteReader(seven).ReadArray(items), std::overflow_error);
}

TEST(ByteCodec, AWriterGrowsToItsMaximumAndRemembersItsFurthestByte)
{
    ByteWriter writer(2, 12);
    for (std::uint8_t i = 0; i < 10; ++i)
        writer.Write(i);
    writer.Seek(2);
    writer.Write(std::uint8_t(99));
    EXPECT_EQ(ToBytes(writer), (Bytes{0, 1, 99, 3, 4, 5, 6, 7, 8, 9}));
    EXPECT_TRUE(writer.TryReserve(9));
    EXPECT_FALSE(writer.TryReserve(10));
}
