#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine
{

// The samples of a sound file, those of the channels by turns.
struct SoundFile
{
    int m_channels = 0;
    int m_samplesPerSecond = 0;
    std::vector<std::int16_t> m_samples;

    // Of any kind that libsndfile reads. A damaged one is an error.
    static SoundFile Read(std::string_view bytes);
};

} // namespace Engine
