#pragma once

#include "game/match/PlayerInput.h"

#include <string>
#include <vector>

namespace Game
{

struct BotKeyFrame
{
    Frame m_frame{0};
    PlayerInput m_input;
};

// What somebody once did on a node of a level, from one player's slot. Its file ends in ".bot": the header's fields,
// with texts behind their length, and then the data.
struct BotRecording
{
    struct BotHeader
    {
        std::string m_version; // Of the bots of the mode that it was made in.
        std::string m_levelId;
        std::uint16_t m_node = 0;
        std::uint16_t m_playerIndex = 0;
        std::uint16_t m_frameFinished = 0; // 0: the ball didn't reach the goal.
    };

    static std::string GetFileName(std::string_view levelId, int node, int playerIndex);
    // There are several recordings from each start: takes from 0, each in a folder of its own.
    static std::string GetFilePath(std::string_view levelId, int node, int playerIndex, int take);

    // A file that is cut off is a std::overflow_error, and so is such data.
    static BotRecording Read(std::string_view file);
    std::string Write() const;

    std::vector<BotKeyFrame> GetKeyFrames() const;
    void SetKeyFrames(std::span<const BotKeyFrame> keyFrames);

    BotHeader m_header;
    std::vector<std::uint8_t> m_data; // Each input behind its frame, a 16-bit number.
};

} // namespace Game
