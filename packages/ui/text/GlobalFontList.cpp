#include "packages/ui/text/GlobalFontList.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<GlobalFontList> s_type;
} // namespace

void GlobalFontList::GlobalFont::Visit(Engine::Archive& archive)
{
    archive.Require("m_key", m_key);
    archive.Require("m_font", m_font);
}

void GlobalFontList::OverrideFontSet::Visit(Engine::Archive& archive)
{
    archive.Require("m_name", m_name);
    archive.Require("m_overrideFonts", m_overrideFonts);
}

void GlobalFontList::Describe(Engine::TypeBuilder<GlobalFontList>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&GlobalFontList::m_defaultFonts, &GlobalFontList::m_overrideFontSets>();
}

GlobalFontList* GlobalFontList::Instance()
{
    return Core::ConfigManager::Instance().GetConfig<GlobalFontList>();
}

Engine::Font* GlobalFontList::GetFont(std::string_view key) const
{
    if (const OverrideFontSet* active = ActiveOf(m_overrideFontSets))
        if (const GlobalFont* font = Find(active->m_overrideFonts, key))
            return font->m_font.Get();
    if (const GlobalFont* font = Find(m_defaultFonts, key))
        return font->m_font.Get();
    if (Engine::Device::Current().m_isPlaying)
        Core::Log::Warning(LogID::UI, "Couldn't find global font: {0}", key);
    return nullptr;
}

} // namespace UI
