/*
 * Runs one event from start to end, heard or not. Start makes a voice if there are a clip and a
 * device, and has Audio keep the playback; Update then moves time, fade, volume and position on
 * until HasEnded leads to End. Without a voice the event's own length decides, so it ends and
 * silences its bus much as if it were heard.
 */
#include "engine/audio/Playback.h"

#include "engine/audio/Audio.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Transform.h"

#include <cmath>

namespace Engine
{

void Playback::Start()
{
    // Gives back the old voice and the count on the silenced bus, which would otherwise be raised
    // twice for one playback.
    End();
    m_isPlaying = true;
    m_isStopping = false;
    m_played = 0;
    m_fade = 1;
    if (m_event->m_silencedBus)
        ++m_event->m_silencedBus->m_silencers;
    MakeVoice();
    m_audio.Keep(shared_from_this());
}

void Playback::MakeVoice()
{
    if (!m_event->m_clip || !m_audio.m_device)
        return;
    const AudioEvent& event = m_event->m_data;
    // Twelve semitones double the pitch: a variation of 1 gives factors from about 0.944 to 1.059.
    const float semitones = m_audio.m_random.Range(-event.m_pitchVariation, event.m_pitchVariation);
    m_voice = m_audio.m_device->Play(
        m_event->m_clip, {.m_volume = Volume(),
                          .m_pitch = std::exp2(semitones / 12),
                          .m_isLooping = event.m_isLooping,
                          .m_position = event.m_reach > 0 ? std::optional(m_position) : std::nullopt,
                          .m_reach = event.m_reach});
    // The device has just started the voice, which must rest at once if this playback or all of
    // Audio is paused.
    PauseOrResume();
}

void Playback::Stop(Sound::Ending ending)
{
    m_isStopping = true;
    // Without a fade it ends here, so Update never divides by a fade time of 0.
    if (ending == Sound::Ending::AtOnce || m_event->m_data.m_fadeOut <= 0)
        End();
}

void Playback::SetPaused(bool paused)
{
    m_isPaused = paused;
    PauseOrResume();
}

void Playback::SetPosition(const Vector3& position)
{
    m_position = position;
    if (m_voice && m_event->m_data.m_reach > 0)
        m_voice->SetPosition(position);
}

void Playback::PauseOrResume()
{
    if (m_voice)
        m_voice->SetPaused(m_isPaused || m_audio.m_isPaused);
}

void Playback::Update(float seconds)
{
    if (m_isPaused || !m_isPlaying)
        return;
    m_played += seconds;
    // With a fade of 2 seconds, a frame of 0.5 takes 0.25, and the sound is gone after four such
    // frames.
    if (m_isStopping)
        m_fade -= seconds / m_event->m_data.m_fadeOut;
    if (HasEnded())
        End();
    if (m_voice && m_voice->HasEnded()) // A loop that still plays: its card was lost, and there is another.
        MakeVoice();
    if (!m_voice)
        return;
    m_voice->SetVolume(Volume());
    if (const GameObject* followed = m_followed.Get())
        SetPosition(followed->GetTransform().Position());
}

bool Playback::HasEnded() const
{
    if (m_isStopping && m_fade <= 0)
        return true;
    if (m_event->m_data.m_isLooping)
        return false;
    return m_voice ? m_voice->HasEnded() : m_played >= m_event->m_data.m_seconds;
}

void Playback::End()
{
    // Only the first call after a start does anything, so the silencers are lowered once for each
    // time they were raised.
    if (!std::exchange(m_isPlaying, false))
        return;
    m_voice.reset();
    if (m_event->m_silencedBus)
        --m_event->m_silencedBus->m_silencers;
}

float Playback::Volume() const
{
    return m_event->m_data.m_volume * m_fade * m_event->m_bus->HeardVolume();
}

} // namespace Engine
