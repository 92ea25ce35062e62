#pragma once

#include "game/interface/UIStateRules.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

class SeasonConfig;

// Decorates what lies behind the menus for the season, by the rules beside it that have the season's name.
class SeasonalBackgroundController : public Engine::Component, public Flow::IStatePushHandler
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void ApplySeason(const SeasonConfig& seasons);

    static void Describe(Engine::TypeBuilder<SeasonalBackgroundController>& type) { type.Base<Engine::Component>(); }
};

} // namespace Game
