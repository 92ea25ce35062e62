#pragma once

#include "engine/audio/AudioDevice.h"

#include <span>

namespace Engine
{

// Plays through OpenAL. Clips are files of any kind that libsndfile reads, in mono if they shall have a place.
class OpenAlDevice : public AudioDevice
{
public:
    // The machine's sound card; none when it has none.
    static std::shared_ptr<OpenAlDevice> Open();
    // One that can be heard by Render only.
    static std::shared_ptr<OpenAlDevice> OpenLoopback(int samplesPerSecond);

    ClipPointer MakeClip(std::string_view file) override;
    std::unique_ptr<Voice> Play(const ClipPointer& clip, const VoiceSettings& settings) override;
    void SetListener(const Vector3& position, const Quaternion& rotation) override;

    // For a loopback device: what comes next, left and right by turns.
    void Render(std::span<float> samples);

private:
    class Connection;
    class BufferClip;
    class SourceVoice;

    explicit OpenAlDevice(std::shared_ptr<const Connection> connection) : m_connection(std::move(connection)) {}

    std::shared_ptr<const Connection> m_connection; // Clips and voices keep it too.
    unsigned m_frames = 0;
};

} // namespace Engine
