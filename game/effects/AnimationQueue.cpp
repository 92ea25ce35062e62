#include "game/effects/AnimationQueue.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using namespace Engine;

namespace
{

const RegisteredType<AnimationQueue> s_queue;
const RegisteredType<AnimationEventBridge> s_bridge;

} // namespace

void AnimationQueue::OnEnable()
{
    m_timeSinceEnable = 0;
    for (TimedAnimation& animation : m_animations)
    {
        animation.m_animation->Stop();
        animation.m_triggered = false;
    }
}

void AnimationQueue::OnUpdate()
{
    m_timeSinceEnable += Clock::Current().DeltaTime();
    for (TimedAnimation& animation : m_animations)
    {
        if (animation.m_triggered || animation.m_delay > m_timeSinceEnable ||
            (animation.m_finalRoundOnly && !m_isFinalRound))
            continue;
        animation.m_animation->Play();
        animation.m_triggered = true;
    }
}

void AnimationQueue::TimedAnimation::Visit(Archive& archive)
{
    archive.Require("m_animation", m_animation);
    archive.Field("m_delay", m_delay);
    archive.Field("m_finalRoundOnly", m_finalRoundOnly);
}

void AnimationQueue::Describe(TypeBuilder<AnimationQueue>& type)
{
    type.Base<Component>();
    type.Fields<&AnimationQueue::m_animations>();
}

void AnimationEventBridge::_InvokeBrideEvent(std::string id)
{
    const auto bridge = std::ranges::find(m_events, id, &Bridge::m_id);
    if (bridge == m_events.end())
        return Core::Log::Error(LogID::CORE, "Could not find AnimationEventBridge using id {0}", id);
    const BoundEvent event = bridge->m_engineEvent; // A handler may destroy this.
    event.Invoke();
}

void AnimationEventBridge::Bridge::Visit(Archive& archive)
{
    archive.Field("ID", m_id);
    archive.Field("EngineEvent", m_engineEvent);
}

void AnimationEventBridge::Describe(TypeBuilder<AnimationEventBridge>& type)
{
    type.Base<Component>();
    type.Fields<&AnimationEventBridge::m_events>();
    type.Method<&AnimationEventBridge::_InvokeBrideEvent>("_InvokeBrideEvent");
}

} // namespace Game
