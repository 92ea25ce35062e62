#pragma once

#include "engine/animation/Tween.h"
#include "engine/objects/Transform.h"
#include "engine/ui/canvas/CanvasGroup.h"

namespace Engine
{

// What most movement of screens is made of:
//
//     m_fade = FadeTo(*m_group, 0, 0.25F).IgnoreTimeScale().OnComplete([this] { Close(); });

inline Tween FadeTo(CanvasGroup& group, float alpha, float seconds)
{
    return Tween::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, seconds);
}

inline Tween ScaleTo(Transform& transform, const Vector3& scale, float seconds)
{
    return Tween::To(transform, &Transform::LocalScale, &Transform::SetLocalScale, scale, seconds);
}

} // namespace Engine
