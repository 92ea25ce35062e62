#pragma once

#include "engine/animation/Tween.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/canvas/RectTransform.h"
#include "packages/treeflowmanager/window/IWindowTransition.h"

#include <optional>

namespace Flow
{

// What the transitions below share: they take a time of their own, whatever the game's time does.
class TweenedTransition : public Engine::Component, public IWindowTransition
{
public:
    float m_duration = 0.25F;
    float m_delay = 0;
    Engine::Ease m_easingMode;

    bool IsAnimating() const override { return m_tween.IsActive(); }
    void KillAnimation() { m_tween.Kill(); }
    void OnDestroy() override { KillAnimation(); }

    static void Describe(Engine::TypeBuilder<TweenedTransition>& type);

protected:
    explicit TweenedTransition(Engine::Ease easingMode) : m_easingMode(easingMode) {}
    void Run(Engine::Tween tween);
    // Lets the window lay itself out once more before it moves.
    void HoldOneFrame();

    Engine::Tween m_tween;
};

class WindowTransitionEnter : public TweenedTransition
{
public:
    TransitionType SupportedTransitionType() const final { return TransitionType::Enter; }

protected:
    using TweenedTransition::TweenedTransition;
};

class WindowTransitionExit : public TweenedTransition
{
public:
    TransitionType SupportedTransitionType() const final { return TransitionType::Exit; }
    void Skip() override {}
    void Init() final {}

protected:
    using TweenedTransition::TweenedTransition;
};

// ---- Fades a canvas group, by default the object's own -------------------------------------------------------------

class WindowTransitionFadeEnter : public WindowTransitionEnter
{
public:
    WindowTransitionFadeEnter() : WindowTransitionEnter(Engine::Ease::Linear) {}
    Engine::Ref<Engine::CanvasGroup> m_canvasGroup;

    void Init() override;
    void Execute(bool onEnter) override;
    void Skip() override;
    static void Describe(Engine::TypeBuilder<WindowTransitionFadeEnter>& type);
};

class WindowTransitionFadeExit : public WindowTransitionExit
{
public:
    WindowTransitionFadeExit() : WindowTransitionExit(Engine::Ease::Linear) {}
    Engine::Ref<Engine::CanvasGroup> m_canvasGroup;

    void Execute(bool onEnter) override;
    static void Describe(Engine::TypeBuilder<WindowTransitionFadeExit>& type);
};

// ---- Grows from a scale to its own, and shrinks --------------------------------------------------------------------

class WindowTransitionScaleEnter : public WindowTransitionEnter
{
public:
    WindowTransitionScaleEnter() : WindowTransitionEnter(Engine::Ease::OutCubic) {}
    Engine::Vector3 m_startScale{0, 0, 0};

    void Init() override;
    void Execute(bool onEnter) override;
    void Skip() override;
    static void Describe(Engine::TypeBuilder<WindowTransitionScaleEnter>& type);

private:
    const Engine::Vector3& EndScale(); // The one that the object has at first.
    std::optional<Engine::Vector3> m_endScale;
};

class WindowTransitionScaleExit : public WindowTransitionExit
{
public:
    WindowTransitionScaleExit() : WindowTransitionExit(Engine::Ease::OutCubic) {}
    Engine::Vector3 m_endScale{0, 0, 0};
    bool m_skipOneFrame = false;

    void Execute(bool onEnter) override;
    static void Describe(Engine::TypeBuilder<WindowTransitionScaleExit>& type);

private:
    std::optional<Engine::Vector3> m_startScale;
};

// ---- Slides to its place and away. An offset of (1, 0) is its own width to the right -------------------------------

class WindowTransitionSlideEnter : public WindowTransitionEnter
{
public:
    WindowTransitionSlideEnter() : WindowTransitionEnter(Engine::Ease::OutCubic) {}
    Engine::Vector2 m_startOffset;

    void OnWake() override { Init(); }
    void Init() override;
    void Execute(bool onEnter) override;
    void Skip() override;
    static void Describe(Engine::TypeBuilder<WindowTransitionSlideEnter>& type);

private:
    struct Way
    {
        Engine::Vector2 m_start;
        Engine::Vector2 m_end;
    };
    const Way& GetWay();
    std::optional<Way> m_way;
};

class WindowTransitionSlideExit : public WindowTransitionExit
{
public:
    WindowTransitionSlideExit() : WindowTransitionExit(Engine::Ease::OutCubic) {}
    Engine::Vector2 m_endOffset;
    bool m_skipOneFrame = false;

    void Execute(bool onEnter) override;
    static void Describe(Engine::TypeBuilder<WindowTransitionSlideExit>& type);

private:
    std::optional<Engine::Vector2> m_startPos;
};

} // namespace Flow
