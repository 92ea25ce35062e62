#pragma once

#include "game/followers/MatchServices.h"
#include "game/utils/AbsentService.h"

namespace Game
{

class NoMatchReports : public IMatchReports, private AbsentService
{
public:
    NoMatchReports() : AbsentService("Reports of matches") {}
    void LevelLoaded(const GameState&, std::string_view /*level*/, double /*milliseconds*/) override { SayOnce(); }
    void LevelStart(const RIROLevelEventData& /*data*/) override { SayOnce(); }
    void LevelEnd(const RIROLevelEndData& /*data*/) override { SayOnce(); }
    void LevelLeft() override {}
    void EmotePressed(std::string_view /*impressionName*/, std::string_view /*emote*/) override { SayOnce(); }
    void BoostConsumed(BoostType, int /*used*/, int /*newBalance*/, std::string_view /*levelId*/) override
    {
        SayOnce();
    }
};

} // namespace Game
