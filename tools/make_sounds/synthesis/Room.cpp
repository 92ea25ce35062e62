/*
 * Adds reverberation to a sound in place. Each sample goes through six echoes side by side, whose
 * mean then runs through three diffusers in a row, and a share of the result is added to the
 * sample. All of them rest on the same ring of samples, where the oldest one is read, replaced and
 * then left behind. The rings are made anew and silent in each call, so a tail is heard only as
 * far as the given samples reach.
 */
#include "tools/make_sounds/synthesis/Room.h"

#include <array>
#include <cstddef>
#include <vector>

namespace Tools
{

namespace
{

class Delay
{
public:
    explicit Delay(std::size_t length) : m_samples(length) {}
    float& Oldest() { return m_samples[m_place]; }
    void Move() { m_place = m_place + 1 == m_samples.size() ? 0 : m_place + 1; }

private:
    std::vector<float> m_samples;
    std::size_t m_place = 0;
};

// Sends a sound to and fro between two walls that swallow its high part.
class Echo
{
public:
    explicit Echo(std::size_t length) : m_delay(length) {}

    float Next(float value)
    {
        constexpr float Damping = 0.35F;
        constexpr float Feedback = 0.78F;
        float& oldest = m_delay.Oldest();
        const float heard = oldest;
        m_dull += (1 - Damping) * (heard - m_dull);
        // What goes back in is less than what came out, as Feedback is below 1, so the echo dies
        // away.
        oldest = value + Feedback * m_dull;
        m_delay.Move();
        return heard;
    }

private:
    Delay m_delay;
    float m_dull = 0;
};

// Makes many echoes out of one, without a colour of its own.
class Diffuser
{
public:
    explicit Diffuser(std::size_t length) : m_delay(length) {}

    float Next(float value)
    {
        float& oldest = m_delay.Oldest();
        // A single 1 comes out as -1, then after each length of the ring as 1, 0.5, 0.25 and so
        // on.
        const float heard = oldest - value;
        oldest = value + 0.5F * oldest;
        m_delay.Move();
        return heard;
    }

private:
    Delay m_delay;
};

} // namespace

void AddRoom(std::span<float> samples, float level, int side)
{
    // In samples. Side 1 has slightly longer ways, so the two sides don't echo alike.
    const std::size_t offset = side == 0 ? 0 : 29;
    std::array echoes = {Echo(1214 + offset), Echo(1293 + offset), Echo(1390 + offset),
                         Echo(1476 + offset), Echo(1548 + offset), Echo(1623 + offset)};
    std::array diffusers = {Diffuser(605 + offset), Diffuser(480 + offset), Diffuser(371 + offset)};
    for (float& sample : samples)
    {
        float wet = 0;
        for (Echo& echo : echoes)
            wet += echo.Next(sample);
        wet /= float(echoes.size());
        for (Diffuser& diffuser : diffusers)
            wet = diffuser.Next(wet);
        sample += level * wet;
    }
}

} // namespace Tools
