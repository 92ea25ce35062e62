/*
 * Hooks the mask into its rectangle while it is enabled, and lets pointers through to the content
 * only inside that rectangle.
 */
#include "engine/ui/canvas/RectMask2D.h"

#include "engine/ui/canvas/ScreenPoints.h"

namespace Engine
{

namespace
{
const RegisteredType<RectMask2D> s_type;
} // namespace

void RectMask2D::Describe(TypeBuilder<RectMask2D>& type)
{
    type.Base<UIBehaviour>();
}

bool RectMask2D::IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera)
{
    return RectangleContainsScreenPoint(GetRectTransform(), screenPoint, camera);
}

void RectMask2D::OnEnable()
{
    GetRectTransform().m_clipper = this;
    GetRectTransform().MarkCanvasChanged();
}

void RectMask2D::OnDisable()
{
    // Takes back the plain pointer that OnEnable left there, which nothing else here would clear.
    GetRectTransform().m_clipper = nullptr;
    GetRectTransform().MarkCanvasChanged();
}

} // namespace Engine
