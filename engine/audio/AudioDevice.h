#pragma once

#include "engine/maths/Quaternion.h"

#include <memory>
#include <optional>
#include <string_view>

namespace Engine
{

// What can be heard: a sound card, as Audio uses it.
class AudioDevice
{
public:
    // Samples, ready to play.
    class Clip
    {
    public:
        virtual ~Clip() = default;
    };
    using ClipPointer = std::shared_ptr<const Clip>;

    struct VoiceSettings
    {
        float m_volume = 1;
        float m_pitch = 1;
        bool m_isLooping = false;
        std::optional<Vector3> m_position = {}; // None for one that is heard alike from everywhere.
        float m_reach = 1;
    };

    // A clip that plays, until it ends or the voice goes.
    class Voice
    {
    public:
        virtual ~Voice() = default;
        virtual void SetVolume(float volume) = 0;
        virtual void SetPosition(const Vector3& position) = 0;
        virtual void SetPaused(bool paused) = 0;
        virtual bool HasEnded() const = 0;
    };

    virtual ~AudioDevice() = default;

    // Any thread may ask. A damaged file is an error.
    virtual ClipPointer MakeClip(std::string_view file) = 0;

    // None when the device plays as much as it can.
    virtual std::unique_ptr<Voice> Play(const ClipPointer& clip, const VoiceSettings& settings) = 0;

    virtual void SetListener(const Vector3& position, const Quaternion& rotation) = 0;

    // While nothing shall be heard, the device may rest and save power.
    virtual void SetPaused(bool paused) = 0;
};

} // namespace Engine
