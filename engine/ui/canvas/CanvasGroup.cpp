/*
 * Lets one object fade, disable or open to pointers everything below it. While enabled, a group
 * hangs on its rectangle, where the drawing pass picks up its alpha on the way down and Allow
 * finds its switches on the way up. A new alpha asks for a redraw, while a new interactable state
 * is told to the tree.
 */
#include "engine/ui/canvas/CanvasGroup.h"

#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<CanvasGroup> s_type;
} // namespace

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<
        &CanvasGroup::m_alpha, &CanvasGroup::m_interactable, &CanvasGroup::m_blocksRaycasts,
        &CanvasGroup::m_ignoreParentGroups>();
}

void CanvasGroup::SetAlpha(float alpha)
{
    if (m_alpha == alpha)
        return;
    m_alpha = alpha;
    GetRectTransform().MarkCanvasChanged();
}

void CanvasGroup::SetInteractable(bool interactable)
{
    if (m_interactable == interactable)
        return;
    m_interactable = interactable;
    TellTree(GetGameObject(), &UIBehaviour::OnCanvasGroupChanged);
}

// Each group is asked before its ignore flag is looked at, so one that ignores its parents can
// still refuse, but ends the search when it agrees. Without any group the answer is yes.
bool CanvasGroup::Allow(const RectTransform& rect, bool CanvasGroup::*what)
{
    for (const RectTransform* place = &rect; place; place = place->ParentRect())
    {
        if (!place->m_group)
            continue;
        if (!(place->m_group->*what))
            return false;
        if (place->m_group->m_ignoreParentGroups)
            return true;
    }
    return true;
}

void CanvasGroup::OnEnable()
{
    GetRectTransform().m_group = this;
    OnAnimationApplied();
}

void CanvasGroup::OnDisable()
{
    GetRectTransform().m_group = nullptr;
    OnAnimationApplied();
}

void CanvasGroup::OnAnimationApplied()
{
    GetRectTransform().MarkCanvasChanged();
    TellTree(GetGameObject(), &UIBehaviour::OnCanvasGroupChanged);
}

} // namespace Engine
