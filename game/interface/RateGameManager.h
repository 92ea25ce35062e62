#pragma once

namespace Tutorial
{
class TutorialViewController;
} // namespace Tutorial

namespace Game
{

class BalancingManager;
class RIROAnalytics;
class RIROFlowManager;

// Decides when players are asked whether they like the game: after some levels, and after some more each time when they
// don't want to say.
class RateGameManager
{
public:
    // All have to outlive it.
    RateGameManager(
        const BalancingManager& balancing, const Tutorial::TutorialViewController& tutorial,
        const RIROAnalytics& analytics)
        : m_balancing(balancing),
          m_tutorial(tutorial),
          m_analytics(analytics)
    {
    }

    bool CanShowRateGame() const;
    // If it may show. For each visit to the main menu.
    void ShowRateGamePopup(RIROFlowManager& flow) const;

    static void BlockFuturePrompts(); // They have said it.
    void DelayNextPrompt() const;

private:
    const BalancingManager& m_balancing;
    const Tutorial::TutorialViewController& m_tutorial;
    const RIROAnalytics& m_analytics;
};

} // namespace Game
