#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/animation/Ease.h"
#include "engine/maths/Vector.h"

#include <functional>
#include <memory>

namespace Engine
{

// A value of some object on its way to another one:
//
//     m_fade = Tween::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.0F, 0.25F)
//                  .SetEase(Ease::Linear).IgnoreTimeScale().OnComplete([this] { Close(); });
//
// It moves once a frame, between the updates and the late updates, from the value that it finds when it starts. It ends
// when it has arrived, when it is killed, and with its object. This is a handle: nothing ends when it goes, and one
// that names no tween takes all calls too.
class Tween
{
public:
    Tween() = default;

    template<class O, class G, class S, class T>
    static Tween To(O& target, G get, S set, T end, float seconds)
    {
        return Make<T>(
            target, [&target, get]() -> T { return std::invoke(get, target); },
            [&target, set](const T& value) { std::invoke(set, target, value); }, end, seconds);
    }
    // For values that no function of the object gives and takes.
    template<class T>
    static Tween
    To(const Object& target, std::function<T()> get, std::function<void(const T&)> set, std::type_identity_t<T> end,
       float seconds)
    {
        return Make<T>(target, std::move(get), std::move(set), end, seconds);
    }

    // OutQuad, if nothing is said.
    Tween& SetEase(Ease ease);
    // Over the curve's own time span.
    Tween& SetEase(AnimationCurve curve);
    Tween& SetDelay(float seconds);
    Tween& IgnoreTimeScale(bool ignore = true);
    enum class Loop
    {
        Restart,
        BackAndForth
    };
    static constexpr int Forever = -1;
    Tween& SetLoops(int count, Loop loop);
    Tween& OnComplete(std::function<void()> callback);
    // However it ends.
    Tween& OnKill(std::function<void()> callback);

    void Pause();
    void Play();
    enum class At
    {
        Once, // Where it stands.
        End   // After a jump there.
    };
    void Kill(At at = At::Once);

    // From its making to its end, also while it waits or is paused.
    bool IsActive() const;
    bool IsPlaying() const;

    // Kills all that move values of an object.
    static void KillAll(const Object& target);

protected:
    friend class Tweens;
    friend class TweenSequence;
    struct State;
    explicit Tween(std::shared_ptr<State> state) : m_state(std::move(state)) {}
    static Tween Start(const Object* target, std::function<void(bool, float)> move, float seconds);

    std::shared_ptr<State> m_state;

private:
    template<class T>
    static Tween
    Make(const Object& target, std::function<T()> get, std::function<void(const T&)> set, T end, float seconds)
    {
        return Start(
            &target,
            [get = std::move(get), set = std::move(set), start = T(), end](bool starts, float t) mutable
            {
                if (starts)
                    start = get();
                set(t == 1 ? end : T(Lerp(start, end, t)));
            },
            seconds);
    }
};

// Tweens one after the other. Those that it takes no longer run by themselves; their delays count.
class TweenSequence : public Tween
{
public:
    TweenSequence();

    // Behind all that is there.
    TweenSequence& Append(const Tween& tween);
    TweenSequence& AppendInterval(float seconds);
    TweenSequence& AppendCallback(std::function<void()> callback);
    // Together with the one appended last.
    TweenSequence& Join(const Tween& tween);
};

} // namespace Engine
