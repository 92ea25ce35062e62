#include "game/analytics/Funnel.h"

#include "game/player/NUFManager.h"

#include <iterator>

namespace Game::Funnel
{

namespace
{

constexpr std::string_view StepNames[] = {
    "NULL",
    "Boot",
    "First Load",
    "Part A Begins",
    "Load A1",
    "Tutorial A1 Dismiss",
    "Round A1 Begins",
    "Round A1 Ends",
    "Load A2",
    "Tutorial A2 Dismiss",
    "Round A2 Begins",
    "Round A2 Ends",
    "Load A3",
    "Tutorial A3 Dismiss",
    "Round A3 Begins",
    "Round A3 Ends",
    "Part A Ends",
    "Menu A",
    "Entered Store First Crate",
    "Purchased First Crate",
    "Return To Menu A",
    "Name Entry Popup",
    "Name Entered",
    "GameplayTutorialDismiss",
    "Part B Begins",
    "Load B1",
    "Tutorial B1 Dismiss",
    "Round B1 Begins",
    "Round B1 Ends",
    "Scoreboard B1 Begins",
    "Scoreboard B1 Ends",
    "Load B2",
    "Tutorial B2 Dismiss",
    "Round B2 Begins",
    "Round B2 Ends",
    "Scoreboard B2 Begins",
    "Scoreboard B2 Ends",
    "Load B3",
    "Tutorial B3 Dismiss",
    "Round B3 Begins",
    "Round B3 Ends",
    "Scoreboard B3 Begins",
    "Scoreboard B3 Ends",
    "Load B4",
    "Round B4 Begins",
    "Round B4 Ends",
    "Scoreboard B4 Begins",
    "Scoreboard B4 Ends",
    "Load B5",
    "Round B5 Begins",
    "Round B5 Ends",
    "Scoreboard B5 Begins",
    "Scoreboard B5 Ends",
    "Part B Ends",
    "Menu B"};
static_assert(std::size(StepNames) == std::size_t(FunnelStep::MenuB) + 1);

// By LevelMoment.
struct Round
{
    FunnelStep m_steps[3];
};
constexpr Round FirstMatch[] = {
    {FunnelStep::LoadA1, FunnelStep::RoundA1Begins, FunnelStep::RoundA1Ends},
    {FunnelStep::LoadA2, FunnelStep::RoundA2Begins, FunnelStep::RoundA2Ends},
    {FunnelStep::LoadA3, FunnelStep::RoundA3Begins, FunnelStep::RoundA3Ends}};
constexpr Round SecondMatch[] = {
    {FunnelStep::LoadB1, FunnelStep::RoundB1Begins, FunnelStep::RoundB1Ends},
    {FunnelStep::LoadB2, FunnelStep::RoundB2Begins, FunnelStep::RoundB2Ends},
    {FunnelStep::LoadB3, FunnelStep::RoundB3Begins, FunnelStep::RoundB3Ends},
    {FunnelStep::LoadB4, FunnelStep::RoundB4Begins, FunnelStep::RoundB4Ends},
    {FunnelStep::LoadB5, FunnelStep::RoundB5Begins, FunnelStep::RoundB5Ends}};

} // namespace

std::string_view StepName(FunnelStep step)
{
    return StepNames[std::size_t(step)];
}

std::optional<FunnelStep> StepOfLevel(LevelMoment moment, int nufPart, int round)
{
    std::span<const Round> rounds;
    if (nufPart == NUFManager::FIRST_GAME)
        rounds = FirstMatch;
    else if (nufPart == NUFManager::SECOND_GAME)
        rounds = SecondMatch;
    if (round < 0 || std::size_t(round) >= rounds.size())
        return std::nullopt;
    return rounds[std::size_t(round)].m_steps[std::size_t(moment)];
}

} // namespace Game::Funnel
