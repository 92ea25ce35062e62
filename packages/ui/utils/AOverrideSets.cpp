#include "packages/ui/utils/AOverrideSets.h"

#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

void AOverrideSets::SetActiveOverride(int index)
{
    if (index < 0 || std::size_t(index) >= OverrideSetCount())
        return Core::Log::Warning(LogID::UI, "Requested {0} set override outside bounds.", Kind());
    m_activeOverrideIndex = index;
    m_overrideSetChanged.Raise();
}

void AOverrideSets::SetActiveOverride(std::string_view overrideName)
{
    for (std::size_t i = 0; i < OverrideSetCount(); ++i)
        if (OverrideSetName(i) == overrideName)
            return SetActiveOverride(int(i));
    Core::Log::Warning(LogID::UI, "Couldn't find {0} override set with name '{1}'", Kind(), overrideName);
}

void AOverrideSets::UnsetActiveOverride()
{
    m_activeOverrideIndex = NoOverride;
    m_overrideSetChanged.Raise();
}

} // namespace UI
