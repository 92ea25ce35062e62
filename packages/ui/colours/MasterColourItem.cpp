#include "packages/ui/colours/MasterColourItem.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<MasterColourImage> s_image;
const Engine::RegisteredType<MasterColourText> s_text;
const Engine::RegisteredType<MasterColourUIGraphic> s_graphic;
const Engine::RegisteredType<MasterColourShadowOrOutline> s_shadowOrOutline;
const Engine::RegisteredType<MasterColourParticleSystem> s_particleSystem;
const Engine::RegisteredType<MasterColourRenderer> s_renderer;
} // namespace

void MasterColourItemBase::Describe(Engine::TypeBuilder<MasterColourItemBase>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&MasterColourItemBase::m_masterColour, &MasterColourItemBase::m_defaultAlpha>();
}

void MasterColourItemBase::OnEnable()
{
    UpdateColour();
    if (MasterColourList* list = MasterColourList::Instance())
        m_overrideSetChanged = {list->m_overrideSetChanged, [this] { UpdateColour(); }};
}

void MasterColourItemBase::SetColour(std::string masterColourKey, float defaultAlpha)
{
    m_masterColour = std::move(masterColourKey);
    m_defaultAlpha = defaultAlpha;
}

void MasterColourItemBase::UpdateColour()
{
    const MasterColourList* list = MasterColourList::Instance();
    if (!list)
        return;
    const MasterColour colour = list->GetColour(m_masterColour);
    Engine::Colour applied = colour.m_colour;
    if (!colour.m_overrideAlpha)
        applied.a = m_defaultAlpha;
    Apply(applied);
}

void MasterColourRenderer::Describe(Engine::TypeBuilder<MasterColourRenderer>& type)
{
    type.Base<AMasterColourItem<Engine::Renderer>>();
    type.Fields<&MasterColourRenderer::m_propertyName, &MasterColourRenderer::m_materialIndex>();
}

void MasterColourRenderer::ApplyTo(Engine::Renderer& target, const Engine::Colour& colour)
{
    target.OwnMaterial(std::size_t(m_materialIndex)).Set(std::string_view(m_propertyName), colour);
}

} // namespace UI
