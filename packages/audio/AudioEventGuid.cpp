#include "packages/audio/AudioEventGuid.h"

#include "engine/objects/Values.h"

namespace Sounds
{

const Engine::Hash128& AudioEventGuid::Get() const
{
    if (!m_guid.IsValid() && !m_sound.empty())
        m_guid = Engine::Audio::Current().IdOf(m_sound);
    return m_guid;
}

Engine::Sound AudioEventGuid::PlayOneShot(const Engine::Vector3& position) const
{
    return Engine::Audio::Current().PlayOneShot(Get(), position);
}

Engine::Sound AudioEventGuid::PlayOneShotAttached(const Engine::GameObject& object) const
{
    return Engine::Audio::Current().PlayOneShotAttached(Get(), object);
}

void AudioEventGuid::Visit(Engine::Archive& archive)
{
    archive.Field("m_sound", m_sound);
}

} // namespace Sounds
