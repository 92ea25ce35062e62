#include "packages/ui/cheats/CheatButtonContents.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const RegisteredContent<SuperButtonColourTint> s_tint;
const RegisteredContent<SuperButtonToggle> s_toggle;
const Engine::RegisteredType<SuperButtonColourTintHandler> s_tintHandler;
const Engine::RegisteredType<SuperButtonToggleHandler> s_toggleHandler;
} // namespace

void SuperButtonColourTint::Visit(Engine::Archive& archive)
{
    archive.Field("Tint", m_tint);
}

void SuperButtonToggle::Visit(Engine::Archive& archive)
{
    if ((!archive.IsReading() && !m_value) || !archive.BeginField("Value"))
        return;
    bool value = m_value.value_or(false);
    archive.Value(value);
    m_value = value;
    archive.EndField();
}

void SuperButtonColourTintHandler::Describe(Engine::TypeBuilder<SuperButtonColourTintHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonColourTintHandler::m_renderer>();
}

void SuperButtonColourTintHandler::Apply(const SuperButtonColourTint& content)
{
    if (m_renderer)
        m_renderer->SetColour(content.m_tint);
}

void SuperButtonToggleHandler::Describe(Engine::TypeBuilder<SuperButtonToggleHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonToggleHandler::m_handle, &SuperButtonToggleHandler::m_group>();
}

void SuperButtonToggleHandler::Apply(const SuperButtonToggle& content)
{
    GetGameObject().SetActive(content.m_value.has_value());
    if (!content.m_value)
        return;
    constexpr float Way = 10; // From the middle.
    if (m_handle)
        m_handle->SetAnchoredPosition({*content.m_value ? Way : -Way, m_handle->AnchoredPosition().y});
    if (m_group)
        m_group->SetAlpha(*content.m_value ? 1 : 0.5F);
}

} // namespace UI
