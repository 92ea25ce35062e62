/*
 * Finds the rectangle that a behaviour stands on, and passes notifications, given as member
 * functions, to the behaviours of one object or a whole tree by way of ComponentLoop.
 */
#include "engine/ui/canvas/UIBehaviour.h"

#include "engine/objects/ComponentLoop.h"

namespace Engine
{

namespace
{

void Broadcast(const GameObject& object, ComponentLoop::Below below, void (UIBehaviour::*of)())
{
    ComponentLoop::Current().Broadcast(
        object, below,
        [of](Component& component)
        {
            // The static_cast checks nothing itself, so components of other types have to be
            // sorted out first.
            if (component.GetType().IsA(Type::Of<UIBehaviour>()))
                (static_cast<UIBehaviour&>(component).*of)();
        });
}

} // namespace

RectTransform& UIBehaviour::GetRectTransform() const
{
    if (RectTransform* rect = RectTransform::Of(&GetTransform()))
        return *rect;
    throw std::logic_error("A part of the interface needs a rectangle: " + Name());
}

void UIBehaviour::Tell(const GameObject& object, void (UIBehaviour::*of)())
{
    Broadcast(object, ComponentLoop::Below::No, of);
}

void UIBehaviour::TellTree(const GameObject& root, void (UIBehaviour::*of)())
{
    Broadcast(root, ComponentLoop::Below::Yes, of);
}

} // namespace Engine
