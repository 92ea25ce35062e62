#pragma once

#include "engine/audio/AudioBank.h"
#include "engine/audio/AudioBus.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/Sound.h"
#include "engine/objects/GameObject.h"

namespace Engine
{

class Audio;

// An event of a loaded bank, with what it needs.
struct KnownEvent
{
    AudioEvent m_data;
    AudioDevice::ClipPointer m_clip; // None without a device.
    AudioBus* m_bus;
    AudioBus* m_silencedBus;
};

// What a Sound stands for. While it plays, Audio keeps it and updates it once a frame.
class Playback : public std::enable_shared_from_this<Playback>
{
public:
    Playback(Audio& audio, std::shared_ptr<const KnownEvent> event) : m_audio(audio), m_event(std::move(event)) {}

    void Start();
    void Stop(Sound::Ending ending);
    void SetPaused(bool paused);
    void SetPosition(const Vector3& position);
    void Follow(const GameObject& object) { m_followed = &object; }

    void Update(float seconds);
    void PauseOrResume();
    bool IsPlaying() const { return m_isPlaying; }

private:
    void MakeVoice();
    bool HasEnded() const;
    void End();
    float Volume() const;

    Audio& m_audio;
    std::shared_ptr<const KnownEvent> m_event;
    std::unique_ptr<AudioDevice::Voice> m_voice; // None when it isn't heard.
    Vector3 m_position;
    Ref<GameObject> m_followed;
    float m_played = 0; // Seconds.
    float m_fade = 1;   // Goes to 0 once it is stopped.
    bool m_isPlaying = false;
    bool m_isStopping = false;
    bool m_isPaused = false;
};

} // namespace Engine
