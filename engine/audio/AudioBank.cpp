/*
 * Registers the bank as an asset type and tells the archive and the type builder which fields
 * events and banks have.
 */
#include "engine/audio/AudioBank.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<AudioBank> s_bank;
} // namespace

// The names are strings of their own, so renaming a member here leaves what the archive is told
// unchanged.
void AudioEvent::Visit(Archive& archive)
{
    archive.Field("m_path", m_path);
    archive.Field("m_id", m_id);
    archive.Field("m_bus", m_bus);
    archive.Field("m_clip", m_clip);
    archive.Field("m_seconds", m_seconds);
    archive.Field("m_volume", m_volume);
    archive.Field("m_pitchVariation", m_pitchVariation);
    archive.Field("m_fadeOut", m_fadeOut);
    archive.Field("m_reach", m_reach);
    archive.Field("m_isLooping", m_isLooping);
    archive.Field("m_silencedBus", m_silencedBus);
}

void AudioBank::Describe(TypeBuilder<AudioBank>& type)
{
    type.Base<Asset>();
    type.Fields<&AudioBank::m_events>();
}

} // namespace Engine
