#pragma once

#include "engine/ui/controls/ScrollRect.h"

namespace UI
{

// A scroll view without an end: behind a round of its content it is at the start again, also in the middle of a drag.
// What shows around that place has to be in the content twice; a scroll grid sees to it.
class LoopingScrollRect : public Engine::ScrollRect
{
public:
    // The length of a round; 0 for what the view doesn't show at once.
    void SetWrappingRules(bool isHorizontal, float maxScrollPosition);
    float MaxScrollPosition() const { return m_maxScrollPosition; }

    // How far the view is from the content's start.
    float GetScrollAbsolutePosition() const;
    void SetScrollAbsolutePosition(float position);

    // Where a movement from here has to end, maybe some rounds away, so that it gets to a position in one direction:
    // below 0 towards the start, above 0 towards the end, 0 on the shorter way.
    float GetBestUnwrappedPosition(float target, int direction) const;

    static void Describe(Engine::TypeBuilder<LoopingScrollRect>& type) { type.Base<ScrollRect>(); }

protected:
    void SetContentAnchoredPosition(Engine::Vector2 position) override;

private:
    float RoundLength() const;

    bool m_isHorizontal = false;
    float m_maxScrollPosition = 0;
};

} // namespace UI
