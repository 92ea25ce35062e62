#pragma once

#include "engine/animation/ClipPlayer.h"

namespace Engine
{

// Plays clips on its object when it is told to.
class Animation : public Component
{
public:
    static constexpr int ExecutionOrder = -20000; // Fields are driven before others look at them.

    // By the clip's name; the first one without a name. False when there is no such clip.
    bool Play(std::string_view clip = {});
    void Stop() { m_isPlaying = false; }
    void Resume() { m_isPlaying = true; } // From where it was stopped.
    bool IsPlaying() const { return m_isPlaying; }

    // Puts the object where it is at a part of a clip, from 0 to 1.
    void Sample(std::string_view clip, float normalisedTime);
    // Of the clip that plays, or played last.
    float NormalisedTime() const { return m_player.NormalisedTime(); }
    float Length() const { return m_player.GetClip() ? m_player.GetClip()->m_length : 0; }

    void OnEnable() override;
    void OnLateUpdate() override;
    static void Describe(TypeBuilder<Animation>& type);

private:
    AnimationClip* Find(std::string_view clip) const;
    void PlayFirst() { Play(); }

    std::vector<Ref<AnimationClip>> m_clips;
    bool m_playAutomatically = false; // Whenever it is enabled.
    bool m_isPlaying = false;
    ClipPlayer m_player;
};

} // namespace Engine
