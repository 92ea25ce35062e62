#include "packages/ui/scrollgrid/LoopingScrollRect.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<LoopingScrollRect> s_type;

float Wrap(float position, float length)
{
    return length > 0 ? std::clamp(position - length * std::floor(position / length), 0.0F, length) : 0;
}

} // namespace

void LoopingScrollRect::SetWrappingRules(bool isHorizontal, float maxScrollPosition)
{
    m_isHorizontal = isHorizontal;
    m_maxScrollPosition = maxScrollPosition;
}

float LoopingScrollRect::RoundLength() const
{
    if (m_maxScrollPosition > 0)
        return m_maxScrollPosition;
    const int axis = m_isHorizontal ? 0 : 1;
    return m_content->Size()[axis] - ViewRect().Size()[axis];
}

float LoopingScrollRect::GetScrollAbsolutePosition() const
{
    const Engine::Vector2 position = m_content->AnchoredPosition();
    return m_isHorizontal ? -position.x : position.y;
}

void LoopingScrollRect::SetScrollAbsolutePosition(float position)
{
    const float wrapped = Wrap(position, RoundLength());
    const Engine::Vector2 before = m_content->AnchoredPosition();
    ScrollRect::SetContentAnchoredPosition(
        m_isHorizontal ? Engine::Vector2{-wrapped, before.y} : Engine::Vector2{before.x, wrapped});
}

void LoopingScrollRect::SetContentAnchoredPosition(Engine::Vector2 position)
{
    const int axis = m_isHorizontal ? 0 : 1;
    const float sign = m_isHorizontal ? -1 : 1;
    const float wanted = position[axis];
    position[axis] = sign * Wrap(sign * wanted, RoundLength());
    const float shift = position[axis] - wanted;
    m_contentStartPosition[axis] += shift; // A drag goes on from there.
    ScrollRect::SetContentAnchoredPosition(position);
    constexpr float LeastShift = 0.1F;
    if (std::abs(shift) <= LeastShift)
        return;
    UpdatePreviousData(); // A jump has no speed.
    m_onValueChanged.Raise(NormalisedPosition());
}

float LoopingScrollRect::GetBestUnwrappedPosition(float target, int direction) const
{
    const float length = m_maxScrollPosition;
    const float current = GetScrollAbsolutePosition();
    const float wrapped = Wrap(target, length);
    const float before = wrapped >= current ? wrapped - length : wrapped;
    const float behind = wrapped <= current ? wrapped + length : wrapped;
    if (direction != 0)
        return direction < 0 ? before : behind;
    if (wrapped == current)
        return wrapped;
    return current - before < behind - current ? before : behind;
}

} // namespace UI
