#pragma once

namespace Engine
{

// Sounds whose volume is set together, those of the buses below included.
class AudioBus
{
public:
    explicit AudioBus(const AudioBus* parent) : m_parent(parent) {}
    AudioBus(const AudioBus&) = delete;
    AudioBus& operator=(const AudioBus&) = delete;

    // From 0 to 1.
    float Volume() const { return m_volume; }
    void SetVolume(float volume) { m_volume = volume; }
    bool IsMuted() const { return m_isMuted; }
    void SetMuted(bool muted) { m_isMuted = muted; }

    // What comes of its own settings and those above it.
    float HeardVolume() const
    {
        if (m_isMuted || m_silencers > 0)
            return 0;
        return m_parent ? m_volume * m_parent->HeardVolume() : m_volume;
    }

private:
    friend class Playback;

    const AudioBus* m_parent;
    float m_volume = 1;
    bool m_isMuted = false;
    int m_silencers = 0; // Events that silence it while they play.
};

} // namespace Engine
