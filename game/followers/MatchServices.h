#pragma once

#include "game/followers/IMatchStage.h"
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
    virtual void BoostConsumed(BoostType type, int used, int newBalance, std::string_view levelId) = 0;
};

// What following a match asks of the rest of the game. All have to outlive the match.
struct MatchServices
{
    IMatchStage& m_stage;
    IInterstitials& m_interstitials;
    IMatchReports& m_reports;
};

} // namespace Game
