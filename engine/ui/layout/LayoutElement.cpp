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
    type.Field<&LayoutElement::m_ignoreLayout>("m_ignoreLayout");
    type.Field<&LayoutElement::m_minWidth>("m_minWidth");
    type.Field<&LayoutElement::m_preferredWidth>("m_preferredWidth");
    type.Field<&LayoutElement::m_flexibleWidth>("m_flexibleWidth");
    type.Field<&LayoutElement::m_minHeight>("m_minHeight");
    type.Field<&LayoutElement::m_preferredHeight>("m_preferredHeight");
    type.Field<&LayoutElement::m_flexibleHeight>("m_flexibleHeight");
    type.Field<&LayoutElement::m_layoutPriority>("m_layoutPriority");
}

void LayoutElement::SetDirty()
{
    LayoutRebuilder::MarkLayoutForRebuild(GetRectTransform());
}

} // namespace Engine
