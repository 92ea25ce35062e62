#include "packages/ui/layout/MaxSizeLayoutElement.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<MaxSizeLayoutElement> s_type;
} // namespace

void MaxSizeLayoutElement::Describe(Engine::TypeBuilder<MaxSizeLayoutElement>& type)
{
    type.Base<Engine::LayoutElement>();
    type.Fields<&MaxSizeLayoutElement::m_maxWidth, &MaxSizeLayoutElement::m_maxHeight>();
}

Engine::ILayoutElement* MaxSizeLayoutElement::MainLayoutElement() const
{
    for (Engine::Component* component : GetGameObject().Components())
        if (auto* element = dynamic_cast<Engine::ILayoutElement*>(component); element && component != this)
            return element;
    return nullptr;
}

float MaxSizeLayoutElement::PreferredWidth()
{
    const float own = LayoutElement::PreferredWidth();
    Engine::ILayoutElement* main = MainLayoutElement();
    return m_maxWidth > 0 && main ? std::min(m_maxWidth, std::max(own, main->PreferredWidth())) : own;
}

float MaxSizeLayoutElement::PreferredHeight()
{
    const float own = LayoutElement::PreferredHeight();
    Engine::ILayoutElement* main = MainLayoutElement();
    return m_maxHeight > 0 && main ? std::min(m_maxHeight, std::max(own, main->PreferredHeight())) : own;
}

} // namespace UI
