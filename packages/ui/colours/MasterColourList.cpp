#include "packages/ui/colours/MasterColourList.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

namespace
{

const Engine::RegisteredType<MasterColourList> s_type;

const MasterColour* Find(const std::vector<MasterColour>& colours, std::string_view key)
{
    const auto found = std::ranges::find(colours, key, &MasterColour::m_key);
    return found != colours.end() ? &*found : nullptr;
}

} // namespace

void MasterColour::Visit(Engine::Archive& archive)
{
    archive.Field("m_key", m_key);
    archive.Field("m_colour", m_colour);
    archive.Field("m_overrideAlpha", m_overrideAlpha);
}

void OverrideColourList::Visit(Engine::Archive& archive)
{
    archive.Field("m_name", m_name);
    archive.Field("m_overrideColours", m_overrideColours);
}

void MasterColourList::Describe(Engine::TypeBuilder<MasterColourList>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&MasterColourList::m_masterColours>("m_masterColours");
    type.Field<&MasterColourList::m_overrideColourSets>("m_overrideColourSets");
}

MasterColourList* MasterColourList::Instance()
{
    return Core::ConfigManager::Instance().GetConfig<MasterColourList>();
}

MasterColour MasterColourList::GetColour(std::string_view colourKey) const
{
    const MasterColour* colour = nullptr;
    if (m_activeOverrideIndex != NoOverride)
        colour = Find(m_overrideColourSets[std::size_t(m_activeOverrideIndex)].m_overrideColours, colourKey);
    if (!colour)
        colour = Find(m_masterColours, colourKey);
    if (colour)
        return *colour;
    if (Engine::Device::Current().m_isPlaying)
        Core::Log::Warning(LogID::UI, "Couldn't find Colour: {0}", colourKey);
    return {{}, {1, 0, 1, 1}, true};
}

void MasterColourList::SetActiveOverride(int index)
{
    if (index < 0 || std::size_t(index) >= m_overrideColourSets.size())
        return Core::Log::Warning(LogID::UI, "Requested colour set override outside bounds.");
    m_activeOverrideIndex = index;
    m_overrideSetChanged.Raise();
}

void MasterColourList::SetActiveOverride(std::string_view overrideName)
{
    const auto found = std::ranges::find(m_overrideColourSets, overrideName, &OverrideColourList::m_name);
    if (found == m_overrideColourSets.end())
        return Core::Log::Warning(LogID::UI, "Couldn't find colour override set with name '{0}'", overrideName);
    SetActiveOverride(int(found - m_overrideColourSets.begin()));
}

void MasterColourList::UnsetActiveOverride()
{
    m_activeOverrideIndex = NoOverride;
    m_overrideSetChanged.Raise();
}

} // namespace UI
