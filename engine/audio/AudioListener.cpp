/*
 * Passes the place and rotation of its transform to the current Audio in every late update.
 */
#include "engine/audio/AudioListener.h"

#include "engine/audio/Audio.h"
#include "engine/objects/Transform.h"

namespace Engine
{

namespace
{
const RegisteredType<AudioListener> s_listener;
} // namespace

void AudioListener::OnLateUpdate()
{
    Audio::Current().SetListener(GetTransform().Position(), GetTransform().Rotation());
}

} // namespace Engine
