#include "game/bots/BotReplay.h"

#include "game/utils/MatchRandom.h"

#include <cmath>

namespace Game
{

using InputType = PlayerInput::InputType;

namespace
{

// Recordings are made with so many sub-frames to a frame.
constexpr Rollback::Substeps RecordedSubsteps = 6;

void Delay(BotKeyFrame& keyFrame, Frame frames)
{
    keyFrame.m_frame += frames;
    keyFrame.m_input.m_subFrame += RecordedSubsteps.ToSubFrames(frames);
}

// From -range up to, but not including, range.
int GetBotStartVariance(int range, std::uint32_t seed)
{
    return int(MatchRandom(seed).Below(2 * std::uint32_t(range))) - range;
}

} // namespace

BotReplay::BotReplay(const BotRecording& recording) : m_keyFrames(recording.GetKeyFrames())
{
    constexpr Frame FirstFrame{2};

    const Frame begin = m_keyFrames.empty() ? Frame(0) : m_keyFrames.front().m_frame;
    for (BotKeyFrame& keyFrame : m_keyFrames)
    {
        Delay(keyFrame, FirstFrame - begin);
        // Corrections say where the ball was when the frame began, so they come in time for that.
        if (keyFrame.m_input.m_type != InputType::Correction)
            ++keyFrame.m_frame;
        m_hits += keyFrame.m_input.m_type == InputType::Hit;
    }
}

PlayerInput BotReplay::GetInputAtFrame(Frame frame, float timeMultiplier, std::uint32_t seed) const
{
    if (m_keyFrames.empty())
        return {};
    const int length = int(m_keyFrames.back().m_frame);
    const int slowLength = int(std::ceil(std::max(timeMultiplier, 1.0F) * float(length)));
    const int pause = m_hits == 0 ? 0 : (slowLength - length) / m_hits;

    int delay = GetBotStartVariance(pause, seed);
    PlayerInput input;
    for (BotKeyFrame keyFrame : m_keyFrames)
    {
        if (keyFrame.m_input.m_type == InputType::Hit)
            delay += pause;
        Delay(keyFrame, Frame(std::max(delay, 0)));
        if (keyFrame.m_frame == frame)
            input = keyFrame.m_input;
    }
    return input;
}

} // namespace Game
