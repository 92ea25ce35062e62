#pragma once

#include "engine/ui/canvas/RectTransform.h"

namespace Engine
{

// The base of what stands on a rectangle of the interface. It is told what concerns its rectangle while it runs.
class UIBehaviour : public Component
{
public:
    RectTransform& GetRectTransform() const;

    // Before the first layout after its object became active or moved, and whenever the rectangle's size has changed.
    virtual void OnRectTransformDimensionsChange() {}
    // A canvas above came, went, or was switched on or off.
    virtual void OnCanvasHierarchyChanged() {}
    // A canvas group on the object or above changed what it allows.
    virtual void OnCanvasGroupChanged() {}

    static void Describe(TypeBuilder<UIBehaviour>& type) { type.Base<Component>(); }

    // Calls the running ones of one object, or of its whole tree.
    static void Tell(const GameObject& object, void (UIBehaviour::*of)());
    static void TellTree(const GameObject& root, void (UIBehaviour::*of)());
};

} // namespace Engine
