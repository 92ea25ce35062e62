#include "game/bots/BotRecording.h"

#include "engine/text/Format.h"

namespace Game
{

namespace
{

// Lengths are written seven bits at a time, low ones first; the eighth says that more follow.
constexpr std::uint8_t LengthBits = 0x7F;
constexpr std::uint8_t MoreFollows = 0x80;
constexpr int BitsPerByte = 7;

void WriteText(ByteWriter& writer, std::string_view text)
{
    std::size_t length = text.size();
    for (; length > LengthBits; length >>= BitsPerByte)
        writer.Write(std::uint8_t((length & LengthBits) | MoreFollows));
    writer.Write(std::uint8_t(length));
    writer.WriteBytes({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

std::string ReadText(ByteReader& reader)
{
    std::uint64_t length = 0;
    std::uint8_t byte = MoreFollows;
    for (int shift = 0; byte & MoreFollows; shift += BitsPerByte)
    {
        byte = reader.Read<std::uint8_t>();
        if (shift > 4 * BitsPerByte)
            throw std::overflow_error("A bot recording has a text without end");
        length |= std::uint64_t(byte & LengthBits) << shift;
    }
    const auto bytes = reader.ReadBytes(length);
    return {bytes.begin(), bytes.end()};
}

} // namespace

std::string BotRecording::GetFileName(std::string_view levelId, int node, int playerIndex)
{
    return Engine::Format("{0}+{1}+{2}.bot", levelId, node, playerIndex);
}

std::string BotRecording::GetFilePath(std::string_view levelId, int node, int playerIndex, int take)
{
    return Engine::Format("{0}/{1}", take, GetFileName(levelId, node, playerIndex));
}

BotRecording BotRecording::Read(std::string_view file)
{
    ByteReader reader({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
    BotRecording recording;
    BotHeader& header = recording.m_header;
    header.m_version = ReadText(reader);
    header.m_levelId = ReadText(reader);
    header.m_node = reader.Read<std::uint16_t>();
    header.m_playerIndex = reader.Read<std::uint16_t>();
    header.m_frameFinished = reader.Read<std::uint16_t>();
    recording.m_data.assign(reader.Remaining().begin(), reader.Remaining().end());
    return recording;
}

std::string BotRecording::Write() const
{
    constexpr std::size_t MostOfOthers = 2 * 5 + 3 * sizeof(std::uint16_t);

    ByteWriter writer(m_header.m_version.size() + m_header.m_levelId.size() + m_data.size() + MostOfOthers);
    WriteText(writer, m_header.m_version);
    WriteText(writer, m_header.m_levelId);
    writer.Write(m_header.m_node);
    writer.Write(m_header.m_playerIndex);
    writer.Write(m_header.m_frameFinished);
    writer.WriteBytes(m_data);
    return {writer.Written().begin(), writer.Written().end()};
}

std::vector<BotKeyFrame> BotRecording::GetKeyFrames() const
{
    std::vector<BotKeyFrame> keyFrames;
    for (ByteReader reader(m_data); reader.CanRead(1);)
    {
        BotKeyFrame& keyFrame = keyFrames.emplace_back();
        keyFrame.m_frame = Frame(reader.Read<std::uint16_t>());
        keyFrame.m_input.LoadInputState(reader);
    }
    return keyFrames;
}

void BotRecording::SetKeyFrames(std::span<const BotKeyFrame> keyFrames)
{
    constexpr std::size_t MaxKeyFrameSize = 59;

    ByteWriter writer(keyFrames.size() * MaxKeyFrameSize);
    for (const BotKeyFrame& keyFrame : keyFrames)
    {
        writer.Write(std::uint16_t(int(keyFrame.m_frame)));
        keyFrame.m_input.SaveInputState(writer);
    }
    m_data.assign(writer.Written().begin(), writer.Written().end());
}

} // namespace Game
