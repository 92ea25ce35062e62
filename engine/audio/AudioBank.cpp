#include "engine/audio/AudioBank.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<AudioBank> s_bank;
} // namespace

void AudioEvent::Describe(TypeBuilder<AudioEvent>& type)
{
    type.Field<&AudioEvent::m_path>("m_path");
    type.Field<&AudioEvent::m_id>("m_id");
    type.Field<&AudioEvent::m_bus>("m_bus");
    type.Field<&AudioEvent::m_clip>("m_clip");
    type.Field<&AudioEvent::m_seconds>("m_seconds");
    type.Field<&AudioEvent::m_volume>("m_volume");
    type.Field<&AudioEvent::m_pitchVariation>("m_pitchVariation");
    type.Field<&AudioEvent::m_fadeOut>("m_fadeOut");
    type.Field<&AudioEvent::m_reach>("m_reach");
    type.Field<&AudioEvent::m_isLooping>("m_isLooping");
    type.Field<&AudioEvent::m_silencedBus>("m_silencedBus");
}

void AudioBank::Describe(TypeBuilder<AudioBank>& type)
{
    type.Base<Asset>();
    type.Field<&AudioBank::m_events>("m_events");
}

} // namespace Engine
