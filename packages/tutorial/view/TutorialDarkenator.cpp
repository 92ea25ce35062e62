/*
 * Darkens the screen around a hole over a target, either until Hide or for a single pulse. Show
 * and Pulse first end what is running, then choose the shape and set the target. Tweens change
 * only the darkness and m_targetLerp, which Position turns into the size of the hole. What is seen
 * (m_colourGroup) and what takes presses (m_blocker) are separate, so a pulse can darken without
 * blocking.
 */
#include "packages/tutorial/view/TutorialDarkenator.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "engine/ui/canvas/ScreenTweens.h"

namespace Tutorial
{

using Engine::Rect;

namespace
{
const Engine::RegisteredType<TutorialDarkenator> s_type;
constexpr float FadeDuration = 0.15F;
} // namespace

void TutorialDarkenator::Show(
    std::string_view targetTag, int targetIndex, TargetShape shape, bool pulse, bool blockHole, float delay)
{
    // Comes first, or a pulse still running would let go of the new target when it completes.
    HideTweens();
    m_currentShape = shape;
    m_blockHole = blockHole;
    m_blocker->SetActive(true);
    SetTarget(targetTag, targetIndex);
    // The delay holds back only the fade; the blocker is on already.
    m_fade = FadeTo(1, FadeDuration).SetDelay(delay);
    if (pulse)
        RepeatedPulse();
}

void TutorialDarkenator::Hide()
{
    ATargetedTutorialView::Hide();
    HideTweens();
    // Ends the cooldown too, so the next Pulse is never refused.
    m_nextPulse = 0;
    m_onClick.Clear();
    m_blocker->SetActive(false);
    // Must follow HideTweens, which would kill it.
    m_fade = FadeTo(0, FadeDuration);
}

bool TutorialDarkenator::Pulse(std::string_view targetTag, int targetIndex, TargetShape shape, bool ignoreCooldown)
{
    const double now = Engine::Clock::Current().Time();
    if (now < m_nextPulse && !ignoreCooldown)
        return false;
    // Counted from the start of the pulse. With the default values a pulse at 10 lasts 1.5
    // seconds, to 11.5, and others are refused until 13.5.
    m_nextPulse = now + 2 * m_pulseFadeDuration + m_pulseHoldDuration + m_pulseCooldown;

    HideTweens();
    m_currentShape = shape;
    // Set after HideTweens, which puts it at 0. A Box hole starts at seven times its size and
    // closes in on the target.
    m_targetLerp = 1;
    m_blocker->SetActive(false);
    m_colourGroup->SetAlpha(0);
    SetTarget(targetTag, targetIndex);

    Engine::TweenSequence sequence;
    sequence.Append(FadeTo(1, m_pulseFadeDuration));
    // Runs beside the fade but takes half as long. The breathing then goes on through the hold and
    // the fade out.
    sequence.Join(GrowTo(0, m_pulseFadeDuration / 2).OnComplete([this] { RepeatedPulse(); }));
    sequence.AppendInterval(m_pulseHoldDuration);
    sequence.Append(FadeTo(0, m_pulseFadeDuration));
    sequence.OnComplete(
        [this]
        {
            // Only the base's Hide: the one of this class would also reset m_nextPulse, and so the
            // cooldown, and drop the click handlers. HideTweens is needed to end the breathing,
            // which has no end of its own.
            ATargetedTutorialView::Hide();
            HideTweens();
        });
    m_fade = sequence;
    return true;
}

// ---- Movement ------------------------------------------------------------------------------------------------------

Engine::Tween TutorialDarkenator::FadeTo(float alpha, float seconds)
{
    return Engine::FadeTo(*m_colourGroup, alpha, seconds);
}

Engine::Tween TutorialDarkenator::GrowTo(float lerp, float seconds)
{
    return Engine::Tween::To<float>(
               *this, [this] { return m_targetLerp; }, [this](float value) { m_targetLerp = value; }, lerp, seconds)
        .SetEase(Engine::Ease::OutCubic);
}

void TutorialDarkenator::RepeatedPulse()
{
    constexpr float Breath = 0.03F;
    constexpr float Duration = 0.5F;
    // Swings between 0 and 0.03. At its widest, a Box hole 100 wide gains 9 on each side and is
    // 118 wide.
    m_repeatedPulse = GrowTo(Breath, Duration).SetLoops(Engine::Tween::Forever, Engine::Tween::Loop::BackAndForth);
}

void TutorialDarkenator::HideTweens()
{
    m_fade.Kill();
    m_repeatedPulse.Kill();
    // A killed tween leaves the value where it was, so the hole is put back to its plain size
    // here.
    m_targetLerp = 0;
}

// ---- Places --------------------------------------------------------------------------------------------------------

void TutorialDarkenator::Position()
{
    // Only the visible hole is padded. The blockers keep to the target itself, so a press on the
    // clear rim around it is still blocked.
    PositionHole(GetTargetAlignment(m_borderPadding));
    PositionBlockers(GetTargetAlignment());
}

void TutorialDarkenator::PositionHole(Rect hole)
{
    if (m_currentShape == TargetShape::Box)
    {
        // Growth is for each side, which keeps the centre in place. At a lerp of 1, a hole at x
        // 200 and 100 wide grows by 300 each way, to x -100 and a width of 700. The other shapes
        // don't grow.
        const Engine::Vector2 growth = 3 * m_targetLerp * hole.Size();
        hole = {hole.x - growth.x, hole.y - growth.y, hole.width + 2 * growth.x, hole.height + 2 * growth.y};
    }
    // In the order of TargetShape, since the shape's number is the index that decides which one is
    // shown.
    const std::array holes{&m_darkenatorBoxHole, &m_darkenatorCircleHole, &m_darkenatorBoxHole2};
    for (std::size_t shape = 0; shape < holes.size(); ++shape)
    {
        Engine::RectTransform& graphic = **holes[shape];
        graphic.GetGameObject().SetActive(shape == std::size_t(m_currentShape));
        PlaceAt(graphic, hole);
    }
}

void TutorialDarkenator::PositionBlockers(const Rect& target)
{
    const Engine::Vector2 bounds = m_bounds->Size();
    // When on, it lies over the target and takes its presses; when off, they go through.
    m_hole->GetGameObject().SetActive(m_blockHole);
    PlaceAt(*m_hole, target);
    // Each is anchored to the edge that it grows from.
    m_above->SetSizeDelta({0, bounds.y - target.YMax()});
    m_below->SetSizeDelta({0, target.y});
    // The sides fill only the strip that the other two leave. In bounds 600 high, a target at y
    // 200 and 100 high gets 300 above, 200 below and sides 100 high.
    PlaceAt(*m_left, {0, target.y, target.x, target.height});
    // Its x is 0 as well, because it counts from the right edge.
    PlaceAt(*m_right, {0, target.y, bounds.x - target.XMax(), target.height});
}

void TutorialDarkenator::Describe(Engine::TypeBuilder<TutorialDarkenator>& type)
{
    type.Base<ATargetedTutorialView>();
    type.Fields<
        &TutorialDarkenator::m_borderPadding, &TutorialDarkenator::m_pulseFadeDuration,
        &TutorialDarkenator::m_pulseHoldDuration, &TutorialDarkenator::m_pulseCooldown,
        &TutorialDarkenator::m_darkenatorBoxHole, &TutorialDarkenator::m_darkenatorCircleHole,
        &TutorialDarkenator::m_darkenatorBoxHole2, &TutorialDarkenator::m_colourGroup, &TutorialDarkenator::m_blocker,
        &TutorialDarkenator::m_hole, &TutorialDarkenator::m_above, &TutorialDarkenator::m_below,
        &TutorialDarkenator::m_left, &TutorialDarkenator::m_right>();
    // The name is given as text, so it stays the same when the C++ method is renamed.
    type.Method<&TutorialDarkenator::OnInputBlockerClicked>("_OnInputBlockerClicked");
}

} // namespace Tutorial
