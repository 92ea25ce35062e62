#include "packages/treeflowmanager/window/TweenedTransitions.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"

namespace Flow
{

namespace
{

using namespace Engine;

const RegisteredType<WindowTransitionFadeEnter> s_fadeEnter;
const RegisteredType<WindowTransitionFadeExit> s_fadeExit;
const RegisteredType<WindowTransitionScaleEnter> s_scaleEnter;
const RegisteredType<WindowTransitionScaleExit> s_scaleExit;
const RegisteredType<WindowTransitionSlideEnter> s_slideEnter;
const RegisteredType<WindowTransitionSlideExit> s_slideExit;

CanvasGroup& GroupOf(const Component& component, Ref<CanvasGroup>& group)
{
    if (!group)
        group = component.GetComponent<CanvasGroup>();
    if (!group)
        group = &component.GetGameObject().AddComponent<CanvasGroup>();
    return *group;
}

RectTransform& RectOf(const Component& component)
{
    return dynamic_cast<RectTransform&>(component.GetTransform());
}

Vector2 Times(Vector2 fractions, Vector2 size)
{
    return {fractions.x * size.x, fractions.y * size.y};
}

Tween SlideTo(RectTransform& rect, Vector2 position, float seconds)
{
    return Tween::To(rect, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, position, seconds);
}

Routine PlayNextFrame(Tween tween)
{
    co_yield nullptr;
    tween.Play();
}

} // namespace

// ---- Common --------------------------------------------------------------------------------------------------------

void TweenedTransition::Run(Tween tween)
{
    KillAnimation();
    m_tween = std::move(tween);
    m_tween.SetEase(m_easingMode).SetDelay(m_delay).IgnoreTimeScale();
}

void TweenedTransition::HoldOneFrame()
{
    m_tween.Pause();
    StartRoutine(PlayNextFrame(m_tween));
}

void TweenedTransition::Describe(TypeBuilder<TweenedTransition>& type)
{
    type.Base<Component>();
    type.Fields<&TweenedTransition::m_duration, &TweenedTransition::m_delay, &TweenedTransition::m_easingMode>();
}

// ---- Fade ----------------------------------------------------------------------------------------------------------

void WindowTransitionFadeEnter::Init()
{
    GroupOf(*this, m_canvasGroup).SetAlpha(0);
}

void WindowTransitionFadeEnter::Execute(bool)
{
    Run(FadeTo(GroupOf(*this, m_canvasGroup), 1, m_duration));
}

void WindowTransitionFadeEnter::Skip()
{
    GroupOf(*this, m_canvasGroup).SetAlpha(1);
}

void WindowTransitionFadeEnter::Describe(TypeBuilder<WindowTransitionFadeEnter>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionFadeEnter::m_canvasGroup>();
}

void WindowTransitionFadeExit::Execute(bool)
{
    Run(FadeTo(GroupOf(*this, m_canvasGroup), 0, m_duration));
}

void WindowTransitionFadeExit::Describe(TypeBuilder<WindowTransitionFadeExit>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionFadeExit::m_canvasGroup>();
}

// ---- Scale ---------------------------------------------------------------------------------------------------------

const Vector3& WindowTransitionScaleEnter::EndScale()
{
    if (!m_endScale)
        m_endScale = GetTransform().LocalScale();
    return *m_endScale;
}

void WindowTransitionScaleEnter::Init()
{
    EndScale();
    GetTransform().SetLocalScale(m_startScale);
}

void WindowTransitionScaleEnter::Execute(bool)
{
    Run(ScaleTo(GetTransform(), EndScale(), m_duration));
}

void WindowTransitionScaleEnter::Skip()
{
    GetTransform().SetLocalScale(EndScale());
}

void WindowTransitionScaleEnter::Describe(TypeBuilder<WindowTransitionScaleEnter>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionScaleEnter::m_startScale>();
}

void WindowTransitionScaleExit::Execute(bool)
{
    if (!m_startScale)
        m_startScale = GetTransform().LocalScale();
    GetTransform().SetLocalScale(*m_startScale);
    Run(ScaleTo(GetTransform(), m_endScale, m_duration));
    if (m_skipOneFrame)
        HoldOneFrame();
}

void WindowTransitionScaleExit::Describe(TypeBuilder<WindowTransitionScaleExit>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionScaleExit::m_endScale, &WindowTransitionScaleExit::m_skipOneFrame>();
}

// ---- Slide ---------------------------------------------------------------------------------------------------------

const WindowTransitionSlideEnter::Way& WindowTransitionSlideEnter::GetWay()
{
    if (!m_way)
    {
        const RectTransform& rect = RectOf(*this);
        const Vector2 end = rect.AnchoredPosition();
        m_way = {end + Times(m_startOffset, rect.Size()), end};
    }
    return *m_way;
}

void WindowTransitionSlideEnter::Init()
{
    RectOf(*this).SetAnchoredPosition(GetWay().m_start);
}

void WindowTransitionSlideEnter::Execute(bool)
{
    Run(SlideTo(RectOf(*this), GetWay().m_end, m_duration));
}

void WindowTransitionSlideEnter::Skip()
{
    RectOf(*this).SetAnchoredPosition(GetWay().m_end);
}

void WindowTransitionSlideEnter::Describe(TypeBuilder<WindowTransitionSlideEnter>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionSlideEnter::m_startOffset>();
}

void WindowTransitionSlideExit::Execute(bool)
{
    RectTransform& rect = RectOf(*this);
    if (!m_startPos)
        m_startPos = rect.AnchoredPosition();
    rect.SetAnchoredPosition(*m_startPos);
    Run(SlideTo(rect, *m_startPos + Times(m_endOffset, rect.Size()), m_duration));
    if (m_skipOneFrame)
        HoldOneFrame();
}

void WindowTransitionSlideExit::Describe(TypeBuilder<WindowTransitionSlideExit>& type)
{
    type.Base<TweenedTransition>();
    type.Fields<&WindowTransitionSlideExit::m_endOffset, &WindowTransitionSlideExit::m_skipOneFrame>();
}

} // namespace Flow
