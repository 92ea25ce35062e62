#pragma once

#include "engine/maths/Vector.h"

#include <memory>

namespace Engine
{

class Playback;

// One sound of an audio event, which may be started again and again. Copies stand for the same sound. Nobody needs to
// keep one: what plays goes on to its end, and a loop until it is stopped. A default one is none, and does nothing.
class Sound
{
public:
    enum class Ending
    {
        FadeOut,
        AtOnce
    };

    Sound() = default;

    // From the beginning.
    void Start();
    void Stop(Ending ending = Ending::FadeOut);
    void SetPaused(bool paused);
    void SetPosition(const Vector3& position);

    // Also while it fades out or is paused.
    bool IsPlaying() const;
    explicit operator bool() const { return m_playback != nullptr; }

private:
    friend class Audio;
    explicit Sound(std::shared_ptr<Playback> playback) : m_playback(std::move(playback)) {}

    std::shared_ptr<Playback> m_playback;
};

} // namespace Engine
