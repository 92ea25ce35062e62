#pragma once

#include "game/bots/BotRecording.h"

namespace Game
{

// A recording as bots play it: from its first input on, and slower the harder people find it to win. Frames count from
// the replay's start, and so do the inputs' sub-frames.
class BotReplay
{
public:
    explicit BotReplay(const BotRecording& recording);

    // The recording takes so much longer, by pauses before its shots. The seed moves the bot ahead of others or behind
    // them. Idle where the bot does nothing.
    PlayerInput GetInputAtFrame(Frame frame, float timeMultiplier, std::uint32_t seed) const;

private:
    std::vector<BotKeyFrame> m_keyFrames;
    int m_hits = 0;
};

} // namespace Game
