#pragma once

namespace Engine
{

class RectTransform;

// Arranges rectangles by the layout components on them.
namespace LayoutRebuilder
{

// A rectangle's size or wishes have changed: what arranges it does so in the next canvas update. Groups above that
// depend on it take part.
void MarkLayoutForRebuild(RectTransform& rect);

// Arranges a rectangle and what is below it now.
void ForceRebuildLayoutImmediate(RectTransform& root);

} // namespace LayoutRebuilder

// What the layout elements on a rectangle ask for; 0 for nothing. The axis is 0 across and 1 up.
namespace LayoutUtility
{

float GetMinSize(const RectTransform& rect, int axis);
float GetPreferredSize(const RectTransform& rect, int axis); // At least the smallest one.
float GetFlexibleSize(const RectTransform& rect, int axis);

} // namespace LayoutUtility

} // namespace Engine
