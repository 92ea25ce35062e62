#pragma once

#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/layout/ILayoutElement.h"

namespace Engine
{

// Sizes for a rectangle, set by hand. They count before those of other components on the object; -1 leaves one to them.
class LayoutElement : public UIBehaviour, public ILayoutElement, public ILayoutIgnorer
{
public:
    void SetIgnoreLayout(bool ignore) { Set(m_ignoreLayout, ignore); }
    void SetMinWidth(float width) { Set(m_minWidth, width); }
    void SetPreferredWidth(float width) { Set(m_preferredWidth, width); }
    void SetFlexibleWidth(float width) { Set(m_flexibleWidth, width); }
    void SetMinHeight(float height) { Set(m_minHeight, height); }
    void SetPreferredHeight(float height) { Set(m_preferredHeight, height); }

    bool IgnoreLayout() override { return m_ignoreLayout; }
    float MinWidth() override { return m_minWidth; }
    float PreferredWidth() override { return m_preferredWidth; }
    float FlexibleWidth() override { return m_flexibleWidth; }
    float MinHeight() override { return m_minHeight; }
    float PreferredHeight() override { return m_preferredHeight; }
    float FlexibleHeight() override { return m_flexibleHeight; }
    int LayoutPriority() override { return m_layoutPriority; }

    void OnEnable() override { SetDirty(); }
    void OnDisable() override { SetDirty(); }
    void OnAnimationApplied() override { SetDirty(); }
    static void Describe(TypeBuilder<LayoutElement>& type);

protected:
    void SetDirty();

private:
    template<class T>
    void Set(T& field, T value)
    {
        if (field == value)
            return;
        field = value;
        SetDirty();
    }

    bool m_ignoreLayout = false;
    float m_minWidth = -1;
    float m_preferredWidth = -1;
    float m_flexibleWidth = -1;
    float m_minHeight = -1;
    float m_preferredHeight = -1;
    float m_flexibleHeight = -1;
    int m_layoutPriority = 1;
};

} // namespace Engine
