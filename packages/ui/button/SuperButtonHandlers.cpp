#include "packages/ui/button/SuperButtonHandlers.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<SuperButtonImageHandler> s_image;
const Engine::RegisteredType<SuperButtonTextHandler> s_text;
const Engine::RegisteredType<ButtonStateToggleVisual> s_toggle;
const Engine::RegisteredType<ButtonTypeGraphicTintVisual> s_tint;
} // namespace

void SuperButtonImageHandler::Describe(Engine::TypeBuilder<SuperButtonImageHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonImageHandler::m_image>();
}

void SuperButtonImageHandler::Apply(const SuperButtonImage& content)
{
    if (m_image)
        m_image->SetOverrideSprite(content.m_image.Get());
}

void SuperButtonTextHandler::Describe(Engine::TypeBuilder<SuperButtonTextHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&SuperButtonTextHandler::m_text, &SuperButtonTextHandler::m_smartText>();
}

void SuperButtonTextHandler::Apply(const SuperButtonText& content)
{
    if (m_text)
        m_text->SetText(content.m_text);
    if (m_smartText)
        m_smartText->SetText(content.m_text);
}

// ---- States --------------------------------------------------------------------------------------------------------

void ButtonStateToggleVisual::Describe(Engine::TypeBuilder<ButtonStateToggleVisual>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ButtonStateToggleVisual::m_toggleStateSet>();
}

void ButtonStateToggleVisual::ToggleStateSet::Visit(Engine::Archive& archive)
{
    archive.Field("State", m_state);
    archive.Field("ExplicitOff", m_explicitOff);
    archive.Field("Object", m_object);
}

void ButtonStateToggleVisual::OnSelectionStateChanged(int selectionState, int, bool)
{
    for (const ToggleStateSet& set : m_toggleStateSet)
        if (set.m_object)
            set.m_object->SetActive((selectionState & set.m_state) != 0 && (selectionState & set.m_explicitOff) == 0);
}

// ---- Tints ---------------------------------------------------------------------------------------------------------

void ButtonTypeGraphicTintVisual::Describe(Engine::TypeBuilder<ButtonTypeGraphicTintVisual>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ButtonTypeGraphicTintVisual::m_buttonTypeColourSet, &ButtonTypeGraphicTintVisual::m_graphics,
        &ButtonTypeGraphicTintVisual::m_tweenDuration, &ButtonTypeGraphicTintVisual::m_handleDisabledColour,
        &ButtonTypeGraphicTintVisual::m_disabledColour>();
}

void ButtonTypeGraphicTintVisual::TintColour::Visit(Engine::Archive& archive)
{
    archive.Field("ButtonType", m_buttonType);
    archive.Field("Colour", m_colour);
}

void ButtonTypeGraphicTintVisual::OnSelectionStateChanged(int selectionState, int buttonType, bool immediate)
{
    StopTweens();
    const auto found = std::ranges::find(m_buttonTypeColourSet, buttonType, &TintColour::m_buttonType);
    if (selectionState == Disabled && m_handleDisabledColour)
        Tint(m_disabledColour, immediate);
    else if (found != m_buttonTypeColourSet.end())
        Tint(found->m_colour, immediate);
}

void ButtonTypeGraphicTintVisual::StopTweens()
{
    for (Engine::Tween& tween : m_currentTweens)
        tween.Kill();
    m_currentTweens.clear();
}

void ButtonTypeGraphicTintVisual::Tint(const Engine::Colour& colour, bool immediate)
{
    for (const Engine::Ref<Engine::Graphic>& graphic : m_graphics)
    {
        if (!graphic)
            continue;
        if (immediate || m_tweenDuration == 0)
            graphic->SetColour(colour);
        else
            m_currentTweens.push_back(
                Engine::Tween::To(
                    *graphic, &Engine::Graphic::GetColour, &Engine::Graphic::SetColour, colour, m_tweenDuration)
                    .IgnoreTimeScale());
    }
}

} // namespace UI
