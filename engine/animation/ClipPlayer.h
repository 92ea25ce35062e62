#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/objects/Component.h"

namespace Engine
{

// Plays clips on an object.
class ClipPlayer
{
public:
    // From its start. None plays nothing.
    void Start(GameObject& root, AnimationClip* clip);
    AnimationClip* GetClip() const { return m_clip.Get(); }

    // In lengths of the clip; it goes on growing while the clip loops.
    float NormalisedTime() const;
    void SetNormalisedTime(float time);

    // Moves on, puts the fields where they are by then, and calls the events on the way.
    void Advance(float seconds);
    // Only puts the fields where they belong at the present time.
    void Sample();

private:
    // Where a curve's values go.
    struct Target
    {
        enum class Kind
        {
            Number,
            Truth,
            Enabled,
            Active
        };
        Ref<Object> m_object;
        Kind m_kind;
        void* m_field = nullptr; // Within the object.

        bool Set(float value) const; // Whether that changed it.
    };

    Target FindTarget(GameObject& root, const AnimationClip::Curve& curve) const;
    float ClipTime() const;
    void CallEvents(float from, float to);

    Ref<GameObject> m_root;
    Ref<AnimationClip> m_clip;
    float m_time = 0;
    float m_calledUntil = -1;      // Events up to this time have been called.
    std::vector<Target> m_targets; // One for each curve.
};

} // namespace Engine
