#include "packages/ui/text/CustomStylesList.h"

#include "engine/objects/Values.h"
#include "engine/text/HtmlColour.h"
#include "packages/core/configuration/ConfigManager.h"

#include <algorithm>

namespace UI
{

namespace
{
const Engine::RegisteredType<CustomStylesList> s_type;
} // namespace

void CustomStylesList::CustomStyle::Visit(Engine::Archive& archive)
{
    archive.Require("m_key", m_key);
    archive.Field("m_fontStyle", m_fontStyle);
    archive.Field("m_fontScale", m_fontScale);
    archive.Field("m_colour", m_colour);
}

void CustomStylesList::Describe(Engine::TypeBuilder<CustomStylesList>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&CustomStylesList::m_customStyles>();
}

CustomStylesList* CustomStylesList::Instance()
{
    return Core::ConfigManager::Instance().GetConfig<CustomStylesList>();
}

CustomStylesList::ResolvedStyle CustomStylesList::GetStyle(std::string_view key) const
{
    constexpr Engine::Colour Magenta{1, 0, 1, 1};
    const auto style = std::ranges::find(m_customStyles, key, &CustomStyle::m_key);
    if (style == m_customStyles.end())
        return {.m_colour = Magenta};
    ResolvedStyle resolved{style->m_fontStyle, style->m_fontScale, Magenta, false};
    if (const auto colour = Engine::ParseHtmlColour(style->m_colour))
        resolved.m_colour = *colour;
    else if (const MasterColourList* palette = MasterColourList::Instance())
    {
        const MasterColour master = palette->GetColour(style->m_colour);
        resolved.m_colour = master.m_colour;
        resolved.m_overrideAlpha = master.m_overrideAlpha;
    }
    return resolved;
}

} // namespace UI
