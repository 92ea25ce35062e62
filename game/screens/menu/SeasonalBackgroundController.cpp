#include "game/screens/menu/SeasonalBackgroundController.h"

#include "engine/objects/Values.h"
#include "game/interface/RIROFlowManager.h"
#include "game/remoteconfig/SeasonConfig.h"
#include "packages/core/application/Application.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<SeasonalBackgroundController> s_type;
} // namespace

Engine::Task<> SeasonalBackgroundController::OnPush(Flow::FlowContext& context)
{
    const SeasonConfig& seasons = dynamic_cast<RIROFlowManager&>(context.Manager()).Game().m_seasons;
    ApplySeason(seasons);
    Listen(
        Core::Application::ApplicationPaused(),
        [this, &seasons](bool isPaused)
        {
            if (!isPaused) // Perhaps days later.
                ApplySeason(seasons);
        });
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
        rules->ApplyRulesWithTag(Engine::EnumToText(seasons.CurrentSeason()), true); // Also after a time without any.
}

} // namespace Game
