#include "packages/ui/credits/CreditsData.h"

#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<CreditsData> s_type;
} // namespace

void CreditsData::Describe(Engine::TypeBuilder<CreditsData>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<
        &CreditsData::m_coreTeam, &CreditsData::m_management, &CreditsData::m_supportAndPublishing,
        &CreditsData::m_specialThanks>();
}

CreditsData* CreditsData::LoadFromResources()
{
    auto* credits = Engine::LoadResource<CreditsData>("Credits");
    if (!credits)
        Core::Log::Error(LogID::UI, "Unable to load credits assets! Make sure you have run Tavelu/Import Credits!");
    return credits;
}

std::string CreditsData::BlockFormat(std::span<const std::string> list)
{
    std::string block;
    for (const std::string& entry : list)
        block.append(entry) += '\n';
    return block;
}

} // namespace UI
