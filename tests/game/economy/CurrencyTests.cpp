/*
 * Checks the player's coins: what may be added or spent, when a change is announced, and when the
 * store and its chests get a badge.
 */
#include "tests/game/economy/EconomyFixture.h"

using namespace Game;
using enum CurrencyTypes;

namespace
{
using CurrencyTest = EconomyFixture;
} // namespace

TEST_F(CurrencyTest, AddsAndSpendsOnlyWhatIsThere)
{
    CurrencyManager& currency = m_economy->m_currency;
    int changes = 0;
    currency.OnCurrencyCountChanged().Add([&changes](bool) { ++changes; });
    // Refused calls change nothing and raise no event. Spending 0 succeeds and does raise one, so
    // the three changes are adding 30, spending 0 and spending 30.
    EXPECT_EQ(currency.AddCurrencyValue(30, PREMIUM), 30);
    EXPECT_EQ(currency.AddCurrencyValue(-5, PREMIUM), 0);
    EXPECT_FALSE(currency.TrySpendValue(31, PREMIUM));
    EXPECT_FALSE(currency.TrySpendValue(-1, PREMIUM));
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(currency.TrySpendValue(0, PREMIUM));
    EXPECT_TRUE(currency.TrySpendValue(30, PREMIUM));
    EXPECT_EQ(currency.Coins(), 0);
    EXPECT_EQ(changes, 3);
}

TEST_F(CurrencyTest, BadgesWhatHasBecomeAffordable)
{
    CurrencyManager& currency = m_economy->m_currency; // The cheapest chest costs 500.
    currency.AddCoins(499);
    EXPECT_FALSE(currency.ShouldBadgeStore());
    currency.AddCoins(1);
    EXPECT_TRUE(currency.ShouldBadgeStore());
    EXPECT_TRUE(currency.ShouldBadgeChest("coin_chest_1"));
    EXPECT_FALSE(currency.ShouldBadgeChest("coin_chest_2"));
    EXPECT_FALSE(currency.ShouldBadgeChest("earned_chest_1"));
    // Closing the store clears the badge although 500 coins are still there. It returns once the
    // balance has dropped below the price, here to 400, and reached it again.
    currency.OnStoreClosed();
    EXPECT_FALSE(currency.ShouldBadgeStore());
    currency.TrySpendValue(100, PREMIUM);
    currency.AddCoins(100);
    EXPECT_TRUE(currency.ShouldBadgeStore());
}
