#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace UI
{

// The base of components that take the size of the object's first child, with a padding around it.
class ChildContentSizer : public Engine::UIBehaviour, public Engine::ILayoutGroup
{
public:
    enum class FitMode
    {
        Unconstrained, // Leaves that axis alone.
        MinSize,
        PreferredSize
    };

    Engine::RectOffset m_padding;
    void SetHorizontalFit(FitMode fit) { SetFit(m_horizontalFit, fit); }
    void SetVerticalFit(FitMode fit) { SetFit(m_verticalFit, fit); }

    void OnEnable() override { SetDirty(); }
    void OnDisable() override { SetDirty(); }
    void OnRectTransformDimensionsChange() override { SetDirty(); }
    void OnChildrenChanged() override { SetDirty(); }
    static void Describe(Engine::TypeBuilder<ChildContentSizer>& type);

protected:
    // Puts the child into its place and gives the size that there is with the padding. None when it has no say.
    std::optional<float> PlaceChild(int axis) const;

private:
    void SetFit(FitMode& field, FitMode fit);
    void SetDirty();

    FitMode m_horizontalFit = FitMode::Unconstrained;
    FitMode m_verticalFit = FitMode::Unconstrained;
};
constexpr auto EnumNames(ChildContentSizer::FitMode)
{
    using Mode = ChildContentSizer::FitMode;
    return Engine::NamesBetween<Mode::Unconstrained, Mode::PreferredSize>();
}

// Gives its own rectangle that size.
class ChildContentSizeFitter : public ChildContentSizer
{
public:
    void SetLayoutHorizontal() override { Fit(0); }
    void SetLayoutVertical() override { Fit(1); }

private:
    void Fit(int axis);
};

// Asks a layout group above for that size.
class ChildContentSizeLayoutElement : public ChildContentSizer, public Engine::ILayoutElement
{
public:
    void CalculateLayoutInputHorizontal() override { Calculate(0); }
    void CalculateLayoutInputVertical() override { Calculate(1); }
    float PreferredWidth() override { return m_preferredSize.x; }
    float PreferredHeight() override { return m_preferredSize.y; }
    int LayoutPriority() override { return 1; }
    void SetLayoutHorizontal() override {}
    void SetLayoutVertical() override {}

private:
    void Calculate(int axis);

    Engine::Vector2 m_preferredSize;
};

} // namespace UI
