/*
 * Decodes a sound held in memory into 16-bit samples. libsndfile fetches the bytes through the
 * callbacks of a Reader, which share its position; the samples come out as floats and are then
 * turned into integers. Reader only views the caller's bytes, so these must stay until decoding is
 * done.
 */
#include "engine/audio/openal/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <stdexcept>

#include <sndfile.h>

namespace Engine
{

namespace
{

// Lets libsndfile read from memory as if it was a file.
struct Reader
{
    std::string_view m_bytes;
    sf_count_t m_position = 0;

    static Reader& Of(void* data) { return *static_cast<Reader*>(data); }

    static sf_count_t Size(void* data) { return sf_count_t(Of(data).m_bytes.size()); }
    static sf_count_t Tell(void* data) { return Of(data).m_position; }

    static sf_count_t Seek(sf_count_t offset, int from, void* data)
    {
        Reader& reader = Of(data);
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? reader.m_position : Size(data);
        return reader.m_position = std::clamp(start + offset, sf_count_t(0), Size(data));
    }

    static sf_count_t Read(void* target, sf_count_t count, void* data)
    {
        Reader& reader = Of(data);
        // At the end this gives 0 and no negative count, since Seek keeps the position within the
        // bytes.
        count = std::min(count, Size(data) - reader.m_position);
        std::memcpy(target, reader.m_bytes.data() + reader.m_position, std::size_t(count));
        reader.m_position += count;
        return count;
    }
};

std::int16_t ToSample(float value)
{
    // Decoded floats may lie beyond 1, and the cast would then overflow: 1.5 is clamped and gives
    // 32767, -1 gives -32767.
    return std::int16_t(std::lrint(std::clamp(value, -1.0F, 1.0F) * 32767));
}

} // namespace

SoundFile SoundFile::Read(std::string_view bytes)
{
    SF_VIRTUAL_IO functions = {Reader::Size, Reader::Seek, Reader::Read, nullptr, Reader::Tell};
    Reader reader{bytes};
    SF_INFO info{};
    // Declared after the functions and the reader, so that sf_close runs while both still exist.
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file(
        sf_open_virtual(&functions, SFM_READ, &info, &reader), sf_close);
    if (!file)
        throw std::runtime_error(sf_strerror(nullptr));

    std::vector<float> values(std::size_t(info.frames) * std::size_t(info.channels));
    if (sf_readf_float(file.get(), values.data(), info.frames) != info.frames)
        throw std::runtime_error("The sound is cut off");
    SoundFile sound{info.channels, info.samplerate, std::vector<std::int16_t>(values.size())};
    std::ranges::transform(values, sound.m_samples.begin(), ToSample);
    return sound;
}

} // namespace Engine
