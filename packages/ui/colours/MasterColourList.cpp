#include "packages/ui/colours/MasterColourList.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<MasterColourList> s_type;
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
    type.Fields<&MasterColourList::m_masterColours, &MasterColourList::m_overrideColourSets>();
}

MasterColourList* MasterColourList::Instance()
{
    auto* fromSettings = Core::ConfigManager::Instance().GetConfig<MasterColourList>();
    return fromSettings ? fromSettings : Engine::Assets::Current().Load<MasterColourList>(Path);
}

MasterColour MasterColourList::GetColour(std::string_view colourKey) const
{
    if (const OverrideColourList* active = ActiveOf(m_overrideColourSets))
        if (const MasterColour* colour = Find(active->m_overrideColours, colourKey))
            return *colour;
    if (const MasterColour* colour = Find(m_masterColours, colourKey))
        return *colour;
    if (Engine::Device::Current().m_isPlaying)
        Core::Log::Warning(LogID::UI, "Couldn't find Colour: {0}", colourKey);
    return {{}, {1, 0, 1, 1}, true};
}

const Engine::Colour* MasterColourList::FindColour(std::string_view name) const
{
    const MasterColour* colour = Find(m_masterColours, name);
    return colour ? &colour->m_colour : nullptr;
}

} // namespace UI
