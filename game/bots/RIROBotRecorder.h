#pragma once

#include "game/bots/BotRecording.h"

namespace Game
{

// Turns what a player does into a recording for bots, and writes that into the application's persistent folder.
class RIROBotRecorder
{
public:
    bool IsRecording() const { return m_recording.has_value(); }
    // The player's slot, or -1.
    int RecordingIndex() const { return m_recording ? m_recording->m_header.m_playerIndex : -1; }

    // Forgets a recording that hasn't ended.
    void StartRecording(BotRecording::BotHeader header);

    // Only the last input of a frame counts. With that of the goal, the recording ends.
    void AddInput(Frame frame, const PlayerInput& input);

    // Writes the file, in place of one for the same slot. A std::runtime_error when that can't be done.
    void StopRecording();

private:
    std::optional<BotRecording> m_recording;
    std::vector<BotKeyFrame> m_inputs;
};

} // namespace Game
