#pragma once

#include "engine/objects/Transform.h"

#include <array>

namespace Engine
{

class Canvas;
class CanvasGroup;
class CanvasRenderer;
class RectMask2D;

// The place of a rectangle of the interface. Its anchors are two points of the parent's rectangle, as fractions from
// (0, 0) at the lower left to (1, 1); the size delta is what it measures beyond them, and the anchored position leads
// from them to the pivot, the fraction of the rectangle about which it turns and grows. So anchors that lie apart make
// it follow the parent's size.
//
// Axes are numbers: 0 across, 1 up.
class RectTransform : public Transform
{
public:
    // A new scene object with such a transform, below a parent or at the root of the active scene.
    static RectTransform& Create(std::string name, Transform* parent = nullptr);
    // None for other transforms.
    static RectTransform* Of(Transform* transform);
    RectTransform* ParentRect() const { return Of(Parent()); }

    Vector2 AnchorMin() const { return m_anchorMin; }
    Vector2 AnchorMax() const { return m_anchorMax; }
    Vector2 AnchoredPosition() const { return m_anchoredPosition; }
    Vector2 SizeDelta() const { return m_sizeDelta; }
    Vector2 Pivot() const { return m_pivot; }
    void SetAnchorMin(Vector2 anchor);
    void SetAnchorMax(Vector2 anchor);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 delta);
    void SetPivot(Vector2 pivot);

    // From the lower anchor to the lower left corner, and from the upper anchor to the upper right one.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    // In the transform's own space, where the pivot is the origin.
    Rect GetRect() const;
    Vector2 Size() const;
    // From the lower left, clockwise.
    std::array<Vector3, 4> WorldCorners() const;

    enum class Edge
    {
        Left,
        Right,
        Top,
        Bottom
    };
    // Anchors the rectangle to an edge of the parent, at a distance from it.
    void SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size);
    void SetSizeWithCurrentAnchors(int axis, float size);

    Vector3 LocalPosition() const override;
    void SetLocalPosition(const Vector3& position) override;

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnChildrenChanged() override;
    void OnAnimationApplied() override;
    static void Describe(TypeBuilder<RectTransform>& type);

private:
    friend class Canvas;
    friend class CanvasGroup;
    friend class CanvasPass;
    friend class CanvasRenderer;
    friend class RectMask2D;

    void MarkChanged() override;
    void MarkCanvasChanged();
    Vector2 ParentSize() const;
    Vector2 AnchorReference() const;
    void TellOfSize();
    void TellNewOfSize();

    Vector2 m_anchorMin{0.5F, 0.5F};
    Vector2 m_anchorMax{0.5F, 0.5F};
    Vector2 m_anchoredPosition;
    Vector2 m_sizeDelta{100, 100};
    Vector2 m_pivot{0.5F, 0.5F};
    Vector2 m_toldSize;   // The one that the components here heard of last.
    bool m_isNew = false; // They will hear of it in the next canvas update, whatever it is.

    // What stands on the same object, for the walk over a canvas.
    Canvas* m_canvas = nullptr;
    CanvasGroup* m_group = nullptr;
    CanvasRenderer* m_renderer = nullptr;
    RectMask2D* m_clipper = nullptr;
};

} // namespace Engine
