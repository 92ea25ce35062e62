#include "game/online/ToyRoomController.h"
#include "tests/game/screens/day/Company.h"
#include "tests/support/Seeds.h"

namespace Game
{

// When somebody goes away.
enum class Moment
{
    Search,
    Lobby,
    FirstLevelLoads,
    Countdown,
    Aim,
    Roll,
    InTheHole,
    LevelResults,
    NextLevelLoads,
    Advert,
    LastResults,
    Podium
};
constexpr auto EnumNames(Moment)
{
    return Engine::NamesBetween<Moment::Search, Moment::Podium>();
}

enum class Others
{
    None, // But for bots.
    Strangers,
    Friends
};
constexpr auto EnumNames(Others)
{
    return Engine::NamesBetween<Others::None, Others::Friends>();
}

// One of three people goes away from a match once, and comes back. Each 108 seeds have every moment with every absence
// and all company once, for another time.
class ComebackTest : public Company, public testing::WithParamInterface<int>
{
protected:
    static constexpr int Moments = int(EnumNames(Moment()).size());
    static constexpr int Absences = 3;

    ComebackTest() : Company("comeback", GetParam(), 3) {}

    bool IsNow();
    void HappenSomething() override;

    const Moment m_moment = Moment((GetParam() - 1) % Moments);
    const Absence m_absence = Absence((GetParam() - 1) / Moments % Absences);
    const Others m_others = Others((GetParam() - 1) / (Moments * Absences) % 3);
    Companion& m_who = *m_people.front();
    bool m_hasHappened = false;
};

bool ComebackTest::IsNow()
{
    const GameState& state = m_who.TheGame().State();
    const bool isFirst = state.m_totalCompletedLevels == 0;
    const bool isLast = state.m_totalCompletedLevels == 4;
    const std::string screen = m_who.TheScreens().State();
    if (!m_who.IsInMatch())
        return m_moment == Moment::Search && m_who.TheScreens().Flow().Game().m_room.IsWaitingForMatch();
    switch (m_moment)
    {
    case Moment::Search:
        return false;
    case Moment::Lobby:
        return state.m_phase == GamePhase::Lobby;
    case Moment::FirstLevelLoads:
        return state.m_phase == GamePhase::Loading;
    case Moment::Countdown:
        return screen == "Countdown";
    case Moment::Aim:
        return m_who.IsAiming();
    case Moment::Roll:
        return screen == "PlayerHittingBall" && m_who.TheGame().Simulation().LocalBall() &&
               !m_who.TheGame().Simulation().LocalBall()->IsBallAtRest();
    case Moment::InTheHole:
        return screen == "Spectating";
    case Moment::LevelResults:
        return state.m_phase == GamePhase::Results;
    case Moment::NextLevelLoads:
        return state.m_phase == GamePhase::Loading && !isFirst;
    case Moment::Advert:
        return m_who.TheScreens().Flow().Game().m_live.m_advertising.IsShowing();
    case Moment::LastResults:
        return state.m_phase == GamePhase::Results && isLast;
    case Moment::Podium:
        return screen == "GameResults" && isLast;
    }
    return false;
}

void ComebackTest::HappenSomething()
{
    if (m_hasHappened || !m_who.IsInUse() || !m_who.Do([this] { return IsNow(); }))
        return;
    m_hasHappened = true;
    const std::array<std::pair<int, int>, 4> times{{{1, 5}, {5, 25}, {25, 70}, {70, 400}}};
    const auto [least, most] = times[std::size_t(m_world.m_chance.Range(0, int(times.size())))];
    SendAway(m_who, m_absence, std::chrono::seconds(m_world.m_chance.Range(least, most)));
}

TEST_P(ComebackTest, WhoWasAwayGoesOn)
{
    People people = All();
    if (m_world.Happens(2)) // Somebody else comes first.
        std::swap(people.front(), people.back());
    const std::string title = Engine::Format("{0}. {1} at {2}, with {3}", GetParam(), m_absence, m_moment, m_others);
    Live(
        title,
        [&]
        {
            GoHome();
            if (m_others == Others::None)
                Play({&m_who}, {});
            else if (m_others == Others::Strangers)
                Play(people, {});
            else
                Play({}, people);
            EXPECT_TRUE(m_hasHappened) << title;
            Play(people, {});
        });
}

INSTANTIATE_TEST_SUITE_P(Seeds, ComebackTest, testing::ValuesIn(Tests::WantedSeeds("COMEBACK_SEEDS", "80")));

} // namespace Game
