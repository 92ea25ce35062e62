#pragma once

#include "engine/animation/Animation.h"
#include "engine/objects/BoundEvent.h"

namespace Game
{

// Plays a screen's animations, each so many seconds after the screen came up.
class AnimationQueue : public Engine::Component
{
public:
    // Those of the final round alone play only then. To be set before the screen comes up.
    bool m_isFinalRound = false;

    void OnEnable() override;
    void OnUpdate() override;
    static void Describe(Engine::TypeBuilder<AnimationQueue>& type);

private:
    struct TimedAnimation
    {
        void Visit(Engine::Archive& archive);

        Engine::Ref<Engine::Animation> m_animation;
        float m_delay = 0;
        bool m_finalRoundOnly = false;
        bool m_triggered = false;
    };

    std::vector<TimedAnimation> m_animations;
    float m_timeSinceEnable = 0;
};

// Lets animation clips raise events, by their ids.
class AnimationEventBridge : public Engine::Component
{
public:
    void _InvokeBrideEvent(std::string id); // Clips call it by this name.
    static void Describe(Engine::TypeBuilder<AnimationEventBridge>& type);

private:
    struct Bridge
    {
        void Visit(Engine::Archive& archive);

        std::string m_id;
        Engine::BoundEvent m_engineEvent;
    };

    std::vector<Bridge> m_events;
};

} // namespace Game
