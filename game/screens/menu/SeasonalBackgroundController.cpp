#include "game/screens/menu/SeasonalBackgroundController.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROFlowManager.h"
#include "game/remoteconfig/SeasonConfig.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<SeasonalBackgroundController> s_type;
} // namespace

Engine::Task<> SeasonalBackgroundController::OnPush(Flow::FlowContext& context)
{
    ApplySeason(dynamic_cast<RIROFlowManager&>(context.Manager()).Game().m_seasons);
    co_return;
}

void SeasonalBackgroundController::ApplySeason(const SeasonConfig& seasons)
{
    auto* rules = GetComponent<UIStateRules>();
    if (!rules)
        return;
    if (seasons.CurrentSeason() == SeasonConfig::Season::None)
        rules->RestoreDefaults();
    else
        rules->ApplyRulesWithTag(Engine::EnumToText(seasons.CurrentSeason()));
}

} // namespace Game
