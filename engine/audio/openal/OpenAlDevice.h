#pragma once

#include "engine/audio/AudioDevice.h"

#include <functional>
#include <mutex>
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
    void SetPaused(bool paused) override;

    // For a loopback device: what comes next, left and right by turns.
    void Render(std::span<float> samples);

    // Headphones that are pulled out may take the card along. Then all goes on with the one that is there now, if any:
    // loops begin anew, and other sounds have ended. SetListener sees to it.
    void Reconnect();

private:
    class Connection;
    class BufferClip;
    class SourceVoice;

    using Connect = std::function<std::shared_ptr<const Connection>()>;
    explicit OpenAlDevice(Connect connect);
    std::shared_ptr<const Connection> Current() const;

    Connect m_connect; // Gives none when there is no card.
    mutable std::mutex m_mutex;
    std::shared_ptr<const Connection> m_connection; // Clips and voices keep theirs too.
    unsigned m_frames = 0;
};

} // namespace Engine
