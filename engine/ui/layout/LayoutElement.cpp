#include "engine/ui/layout/LayoutElement.h"

#include "engine/objects/Values.h"
#include "engine/ui/layout/LayoutRebuilder.h"

namespace Engine
{

namespace
{
const RegisteredType<LayoutElement> s_type;
} // namespace

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<
        &LayoutElement::m_ignoreLayout, &LayoutElement::m_minWidth, &LayoutElement::m_preferredWidth,
        &LayoutElement::m_flexibleWidth, &LayoutElement::m_minHeight, &LayoutElement::m_preferredHeight,
        &LayoutElement::m_flexibleHeight, &LayoutElement::m_layoutPriority>();
}

void LayoutElement::SetDirty()
{
    LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

} // namespace Engine
