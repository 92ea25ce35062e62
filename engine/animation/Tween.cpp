/*
 * Moves values over time and chains such movements into sequences. Start puts a shared State on
 * the application's list; in the Animation phase of a frame, Run adds the passed time to it and
 * calls MoveTo, which eases the progress and hands it to m_move. End shuts a State down once and
 * calls its callbacks. A sequence is a State with steps: it takes its tweens off the list and
 * moves them by its own time.
 */
#include "engine/animation/Tween.h"

#include "engine/async/FrameLoop.h"
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/objects/Object.h"
#include "engine/time/Clock.h"

#include <algorithm>
#include <variant>

namespace Engine
{

struct Tween::State
{
    struct Step
    {
        float m_time;
        std::shared_ptr<State> m_tween; // None for a callback.
        std::function<void()> m_callback = {};
    };

    // A delay of 0.5 and 3 loops of 2 seconds make 6.5. Forever gets a length that is not reached
    // in practice, so that the comparison with the time still works.
    float Length() const { return m_delay + (m_loops == Forever ? 1e30F : m_seconds * float(m_loops)); }
    float Eased(float t) const;
    void MoveTo(float time);
    void MoveSteps(float time);
    void End(bool complete);

    Ref<Object> m_target;
    bool m_hasTarget = false;
    std::function<void(bool starts, float t)> m_move;
    std::variant<Ease, AnimationCurve> m_ease = Ease::OutQuad;
    float m_seconds = 0;
    float m_delay = 0;
    int m_loops = 1;
    Loop m_loop = Loop::Restart;
    bool m_ignoresTimeScale = false;
    std::function<void()> m_onComplete;
    std::function<void()> m_onKill;

    float m_time = 0;
    bool m_hasStarted = false;
    bool m_isPaused = false;
    bool m_isActive = true;

    std::vector<Step> m_steps; // Of a sequence, by time.
    std::size_t m_nextStep = 0;
    float m_lastStart = 0;
};

// All that run by themselves in the current application.
class Tweens
{
public:
    Tweens()
    {
        FrameLoop::Current().Add(FramePhase::Animation, [this] { Run(); });
    }

    std::vector<std::shared_ptr<Tween::State>> m_running;

private:
    void Run();
};

namespace
{
const ApplicationState<Tweens> s_tweens;
} // namespace

void Tweens::Run()
{
    const Clock& clock = Clock::Current();
    const std::size_t count = m_running.size(); // New ones start in the next frame.
    for (std::size_t i = 0; i < count; ++i)
    {
        // Copied, because a callback may start a tween, and the growing list may then move its
        // elements.
        const std::shared_ptr<Tween::State> tween = m_running[i];
        if (!tween->m_isActive || tween->m_isPaused)
            continue;
        tween->m_time += tween->m_ignoresTimeScale ? clock.UnscaledDeltaTime() : clock.DeltaTime();
        try
        {
            tween->MoveTo(tween->m_time);
        }
        catch (...)
        {
            Console::Current().Exception(std::current_exception(), tween->m_target.Get());
            tween->m_isActive = false;
        }
    }
    std::erase_if(m_running, [](const auto& tween) { return !tween->m_isActive; });
}

// ---- One tween -----------------------------------------------------------------------------------------------------

float Tween::State::Eased(float t) const
{
    if (const Ease* ease = std::get_if<Ease>(&m_ease))
        return Evaluate(*ease, t);
    const auto& curve = std::get<AnimationCurve>(m_ease);
    return curve.Evaluate(Lerp(curve.StartTime(), curve.EndTime(), t));
}

void Tween::State::MoveTo(float time)
{
    if (!m_isActive)
        return;
    // Checked before the move, because the functions behind m_move may hold a plain reference to
    // the target.
    if (m_hasTarget && !m_target)
        return End(false);
    const float length = Length();
    if (!m_steps.empty())
        MoveSteps(time);
    else if (time >= m_delay && m_move)
    {
        const float loops = m_seconds > 0 ? (time - m_delay) / m_seconds : float(m_loops);
        // Without this case the end of 3 loops would count as the start of a fourth, with t at 0.
        const bool hasArrived = time >= length;
        const float loop = hasArrived ? float(m_loops - 1) : std::floor(loops);
        float t = hasArrived ? 1 : loops - loop;
        // Odd loops run backwards. With a delay of 1, 2 seconds a loop and time 4.5, loops is
        // 1.75, so t is 0.75 and becomes 0.25. Two loops therefore end with t at 0.
        if (m_loop == Loop::BackAndForth && std::fmod(loop, 2.0F) == 1)
            t = 1 - t;
        // The first call, which comes after the delay, is told that it starts and reads the start
        // value then. An Ease gives exactly 1 at t = 1, so that the exact end value is set; a
        // curve may end elsewhere and is evaluated.
        m_move(!std::exchange(m_hasStarted, true), t == 1 && m_ease.index() == 0 ? 1 : Eased(t));
    }
    if (time >= length)
        End(true);
}

void Tween::State::MoveSteps(float time)
{
    // Those that have begun go on until they end; the later one has the last word.
    for (std::size_t i = 0; i < m_steps.size() && m_steps[i].m_time <= time && m_isActive; ++i)
    {
        // A copy, because a callback may append steps and so move the list. m_nextStep keeps
        // callbacks from being called again in later frames.
        const Step step = m_steps[i];
        if (step.m_tween)
            step.m_tween->MoveTo(time - step.m_time);
        else if (i >= m_nextStep)
            step.m_callback();
        m_nextStep = std::max(m_nextStep, i + 1);
    }
}

void Tween::State::End(bool complete)
{
    // Cleared first, so that a callback that kills the tween again finds it ended and nothing is
    // called twice.
    if (!std::exchange(m_isActive, false))
        return;
    for (const Step& step : m_steps)
        if (step.m_tween)
            step.m_tween->End(false);
    // What they hold goes with them, and may hold this.
    const auto onComplete = std::move(m_onComplete);
    const auto onKill = std::move(m_onKill);
    if (complete && onComplete)
        onComplete();
    if (onKill)
        onKill();
}

// ---- The handle ----------------------------------------------------------------------------------------------------

Tween Tween::Start(const Object* target, std::function<void(bool, float)> move, float seconds)
{
    const auto state = std::make_shared<State>();
    state->m_target = target;
    // Tells a tween that never had a target from one whose target is gone.
    state->m_hasTarget = target != nullptr;
    state->m_move = std::move(move);
    state->m_seconds = seconds;
    s_tweens->m_running.push_back(state);
    return Tween(state);
}

Tween& Tween::SetEase(Ease ease)
{
    if (m_state)
        m_state->m_ease = ease;
    return *this;
}

Tween& Tween::SetEase(AnimationCurve curve)
{
    if (m_state)
        m_state->m_ease = std::move(curve);
    return *this;
}

Tween& Tween::SetDelay(float seconds)
{
    if (m_state)
        m_state->m_delay = seconds;
    return *this;
}

Tween& Tween::IgnoreTimeScale(bool ignore)
{
    if (m_state)
        m_state->m_ignoresTimeScale = ignore;
    return *this;
}

Tween& Tween::SetLoops(int count, Loop loop)
{
    if (m_state)
    {
        m_state->m_loops = count;
        m_state->m_loop = loop;
    }
    return *this;
}

Tween& Tween::OnComplete(std::function<void()> callback)
{
    if (m_state)
        m_state->m_onComplete = std::move(callback);
    return *this;
}

Tween& Tween::OnKill(std::function<void()> callback)
{
    if (m_state)
        m_state->m_onKill = std::move(callback);
    return *this;
}

void Tween::Pause()
{
    if (m_state)
        m_state->m_isPaused = true;
}

void Tween::Play()
{
    if (m_state)
        m_state->m_isPaused = false;
}

void Tween::Kill(At at)
{
    const std::shared_ptr<State> state = m_state; // The handle may go by what is called.
    if (!state)
        return;
    // MoveTo ends the tween as complete, and the End below then does nothing. One that loops
    // forever has no end to jump to and just stops.
    if (at == At::End && state->m_loops != Forever)
        state->MoveTo(state->Length());
    state->End(false);
}

bool Tween::IsActive() const
{
    return m_state && m_state->m_isActive;
}

bool Tween::IsPlaying() const
{
    return IsActive() && !m_state->m_isPaused;
}

void Tween::KillAll(const Object& target)
{
    const Ref<Object> object(&target);
    // A copy, because the callbacks in End may start tweens and change the list.
    const auto running = s_tweens->m_running;
    for (const auto& tween : running)
        if (tween->m_target == object)
            tween->End(false);
}

// ---- Sequences -----------------------------------------------------------------------------------------------------

TweenSequence::TweenSequence() : Tween(Start(nullptr, nullptr, 0)) {}

TweenSequence& TweenSequence::Append(const Tween& tween)
{
    m_state->m_lastStart = m_state->m_seconds;
    return Join(tween);
}

TweenSequence& TweenSequence::Join(const Tween& tween)
{
    // Otherwise a frame would move it once by itself and once through the sequence.
    std::erase(s_tweens->m_running, tween.m_state);
    m_state->m_steps.push_back({m_state->m_lastStart, tween.m_state});
    // The length is taken now, so delay and loops must be set before. After appending tweens of 1
    // and 2 seconds, m_lastStart is 1 and m_seconds 3; joining one of 0.5 starts it at 1 and
    // leaves the 3.
    m_state->m_seconds = std::max(m_state->m_seconds, m_state->m_lastStart + tween.m_state->Length());
    return *this;
}

TweenSequence& TweenSequence::AppendInterval(float seconds)
{
    // m_lastStart stays, so a Join after this still starts with the last appended step and not
    // behind the pause.
    m_state->m_seconds += seconds;
    return *this;
}

TweenSequence& TweenSequence::AppendCallback(std::function<void()> callback)
{
    m_state->m_lastStart = m_state->m_seconds;
    m_state->m_steps.push_back({m_state->m_seconds, nullptr, std::move(callback)});
    return *this;
}

} // namespace Engine
