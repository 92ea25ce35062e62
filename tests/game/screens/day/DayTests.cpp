/*
 * Plays three random matches in a row for each seed and lets trouble befall the players meanwhile.
 * DayTest shuffles the people and hands them to Play as strangers and friends, and HappenSomething
 * runs while they play. Chance is drawn from m_world, so an added, dropped or moved draw changes
 * what a seed plays out.
 */
#include "tests/game/screens/day/Company.h"
#include "tests/support/Seeds.h"

namespace Game
{

// People play one match after another, with friends and with strangers, while phones ring, networks go, games are
// killed and the rooms' server starts anew.
class DayTest : public Company, public testing::WithParamInterface<int>
{
protected:
    static constexpr int FewestPeople = 3;
    static constexpr int MostPeople = 8;

    // Seed 6 gives 3 + 6 % 6 = 3 people, seed 7 gives 4. GetParam is static and so can be read
    // before the bases are built.
    DayTest() : Company("day", GetParam(), FewestPeople + GetParam() % (MostPeople - FewestPeople + 1)) {}

    void HappenSomething() override;
    void SendAllAway();
    bool HasSomebodyJustGone() const;
};

bool DayTest::HasSomebodyJustGone() const
{
    constexpr auto Moment = std::chrono::seconds(10);
    const auto hasJustGone = [&](const auto& who)
    {
        return who->IsAway() && who->LastTrip()->m_absence != Absence::Advert &&
               who->LastTrip()->m_start + Moment > m_world.m_clock.Monotonic();
    };
    return std::ranges::any_of(m_people, hasJustGone);
}

void DayTest::HappenSomething()
{
    constexpr int Sometimes = 600; // Pictures.
    constexpr int Rarely = 3000;
    constexpr int VeryRarely = 30'000;
    Engine::Random& chance = m_world.m_chance;
    if (!m_world.m_rooms.IsRunning())
        return;
    // Settled once before the loop, so who goes in this picture raises the others' chance only
    // from the next one on.
    const int chanceToGo = HasSomebodyJustGone() ? Sometimes : Rarely;
    for (auto& person : m_people)
        if (!person->LastTrip() && !person->IsInMenu() && m_world.Happens(chanceToGo))
            SendAway(
                *person, Absence(chance.Range(0, 3)),
                std::chrono::seconds(m_world.Happens(3) ? chance.Range(2, 400) : chance.Range(2, 40)));
    // The link may lead to the presser's own room, as the draw covers everybody.
    for (auto& person : m_people)
        if (person->IsInUse() && person->IsInMatch() && m_world.Happens(Rarely))
            person->PressLink(m_people[std::size_t(chance.Range(0, int(m_people.size())))]->Room());
    if (m_world.Happens(VeryRarely))
        EndServer(std::chrono::seconds(chance.Range(1, 12)));
    if (m_world.Happens(VeryRarely))
        SendAllAway();
}

// They sit in one train.
void DayTest::SendAllAway()
{
    Engine::Random& chance = m_world.m_chance;
    const auto absence = Absence(chance.Range(0, 3));
    const auto time = std::chrono::seconds(chance.Range(2, 40));
    // Absence and time were drawn once for all. Only up to two seconds differ, so they come back
    // nearly together.
    for (auto& person : m_people)
        if (!person->IsAway() && !person->IsInMenu())
            SendAway(*person, absence, time + std::chrono::milliseconds(chance.Range(0, 2000)));
}

TEST_P(DayTest, WhoPlaysTogetherSeesTheSame)
{
    constexpr int Matches = 3;
    Live(
        Engine::Format("The day {0}", GetParam()),
        [this]
        {
            GoHome();
            for (int match = 0; match < Matches; ++match)
            {
                People people = All();
                for (std::size_t i = people.size(); i > 1; --i)
                    std::swap(people[i - 1], people[std::size_t(m_world.m_chance.Range(0, int(i)))]);
                // Range leaves out its upper end, hence the + 1: with three people the border is 0
                // to 3, from all friends to all strangers.
                const auto border = people.begin() + m_world.m_chance.Range(0, int(people.size()) + 1);
                Play({people.begin(), border}, {border, people.end()});
            }
        });
}

INSTANTIATE_TEST_SUITE_P(Seeds, DayTest, testing::ValuesIn(Tests::WantedSeeds("DAY_SEEDS", "6-7")));

} // namespace Game
