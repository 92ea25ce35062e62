#include "tests/game/screens/day/Company.h"
#include "tests/support/Seeds.h"

namespace Game
{

// Between two levels, all players of a match see an advert, each for as long as they look at it. Nothing else happens.
class AdvertTest : public Company, public testing::WithParamInterface<int>
{
protected:
    static constexpr int FewestPeople = 2;
    static constexpr int MostPeople = 8;

    AdvertTest() : Company("advert", GetParam(), FewestPeople + GetParam() % (MostPeople - FewestPeople + 1)) {}
};

TEST_P(AdvertTest, AllPlayOnTogether)
{
    const bool areFriends = GetParam() % 2 == 0;
    Live(
        Engine::Format("{0}. {1} {2}", GetParam(), m_people.size(), areFriends ? "friends" : "strangers"),
        [&]
        {
            GoHome();
            Play(areFriends ? People() : All(), areFriends ? All() : People());
            EXPECT_GT(m_adverts, 0);
        });
}

INSTANTIATE_TEST_SUITE_P(Seeds, AdvertTest, testing::ValuesIn(Tests::WantedSeeds("ADVERT_SEEDS", "1-2")));

} // namespace Game
