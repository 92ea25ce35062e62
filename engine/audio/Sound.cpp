/*
 * Forwards each call to the shared Playback, or does nothing when there is none, so callers can
 * use the Sound of an unknown event without checking it first.
 */
#include "engine/audio/Sound.h"

#include "engine/audio/Playback.h"

namespace Engine
{

void Sound::Start()
{
    if (m_playback)
        m_playback->Start();
}

void Sound::Stop(Ending ending)
{
    if (m_playback)
        m_playback->Stop(ending);
}

void Sound::SetPaused(bool paused)
{
    if (m_playback)
        m_playback->SetPaused(paused);
}

void Sound::SetPosition(const Vector3& position)
{
    if (m_playback)
        m_playback->SetPosition(position);
}

bool Sound::IsPlaying() const
{
    return m_playback && m_playback->IsPlaying();
}

} // namespace Engine
