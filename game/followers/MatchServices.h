#pragma once

#include "game/followers/IMatchStage.h"
#include "game/followers/RIROLevelEventData.h"
#include "game/online/OnlineServices.h"

#include <string_view>

namespace Game
{

// What analytics learn of a match.
class IMatchReports
{
public:
    virtual ~IMatchReports() = default;
    virtual void LevelLoaded(const GameState& state, std::string_view level, double milliseconds) = 0;
    // Each start has an end, unless the player leaves the match before.
    virtual void LevelStart(const RIROLevelEventData& data) = 0;
    virtual void LevelEnd(const RIROLevelEndData& data) = 0;
    virtual void LevelLeft() = 0;
    // The name tells the level, and what the player did there.
    virtual void EmotePressed(std::string_view impressionName, std::string_view emote) = 0;
    virtual void BoostConsumed(BoostType type, int used, int newBalance, std::string_view levelId) = 0;
};

// What following a match asks of the rest of the game. All have to outlive the match.
struct MatchServices
{
    IMatchStage& m_stage;
    IInterstitials& m_interstitials;
    IMatchReports& m_reports;
    const SeasonConfig& m_seasons;
};

} // namespace Game
