#pragma once

#include "engine/ui/canvas/UIBehaviour.h"
#include "packages/ui/safearea/ScreenSafeAreaChecker.h"

namespace UI
{

// Shrinks its rectangle, whose parent fills the screen, to the safe part of the screen. A class that needs more room
// than that, for a banner, widens the edges.
class TitleSafeArea : public Engine::UIBehaviour
{
public:
    using Edges = SafeAreaEdges;

    enum EdgeCentrePadding
    {
        Horizontal = 1,
        Vertical = 2
    };
    // Axes, added up, on which both edges keep the same distance, so that the middle stays the screen's.
    int m_edgeCentrePadding = 0;

    // What it leaves free at each edge.
    virtual Edges GetPaddedBounds() const;
    // Whether that is anything.
    bool HaveSafeArea() const { return m_haveSafeArea; }

    void Refresh();
    void Reset();
    // After a change of the room that a derived class needs.
    void ForceRefresh();

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<TitleSafeArea>& type);

private:
    bool m_haveSafeArea = false;
    Engine::Subscription<> m_safeAreaChanged;
};

// Below a TitleSafeArea: stretches its rectangle to the screen's edges again, for backgrounds.
class InverseTitleSafeArea : public Engine::UIBehaviour
{
public:
    enum Edge
    {
        Left = 1,
        Top = 2,
        Right = 4,
        Bottom = 8
    };
    int m_edge = Left + Top + Right + Bottom; // The edges that it reaches.

    void Refresh();
    void Reset();
    void ForceRefresh();

    void OnEnable() override;
    void OnDisable() override { m_safeAreaChanged.Reset(); }
    void OnRectTransformDimensionsChange() override { Refresh(); }
    static void Describe(Engine::TypeBuilder<InverseTitleSafeArea>& type);

private:
    bool m_resizingTransform = false;
    Engine::Subscription<> m_safeAreaChanged;
};

} // namespace UI
