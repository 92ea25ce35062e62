#include "engine/animation/Animation.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"

namespace Engine
{

namespace
{
const RegisteredType<Animation> s_type;
} // namespace

void Animation::Describe(TypeBuilder<Animation>& type)
{
    type.Base<Component>();
    type.Fields<&Animation::m_clips, &Animation::m_playAutomatically>();
    type.Method<&Animation::PlayFirst>("Play");
    type.Method<&Animation::Stop>("Stop");
}

AnimationClip* Animation::Find(std::string_view clip) const
{
    for (const Ref<AnimationClip>& known : m_clips)
        if (known && (clip.empty() || known->Name() == clip))
            return known.Get();
    return nullptr;
}

bool Animation::Play(std::string_view clip)
{
    AnimationClip* found = Find(clip);
    m_isPlaying = found != nullptr;
    m_player.Start(GetGameObject(), found);
    return m_isPlaying;
}

void Animation::Sample(std::string_view clip, float normalisedTime)
{
    m_player.Start(GetGameObject(), Find(clip));
    m_player.SetNormalisedTime(normalisedTime);
    m_player.Sample();
}

void Animation::OnEnable()
{
    if (m_playAutomatically)
        Play();
}

void Animation::OnLateUpdate()
{
    if (!m_isPlaying)
        return;
    m_player.Advance(Clock::Current().DeltaTime());
    if (const AnimationClip* clip = m_player.GetClip(); !clip || (!clip->m_loops && m_player.NormalisedTime() >= 1))
        m_isPlaying = false;
}

} // namespace Engine
