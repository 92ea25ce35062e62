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

// A match, its moments, and who is there.
class ComebackTest : public Company, public testing::WithParamInterface<int>
{
protected:
    static constexpr int Moments = int(EnumNames(Moment()).size());

    using Company::Company;

    void SetUp() override { m_areAdvertsInteresting = false; } // All have to be there at the moment.

    static bool IsNow(Companion& who, Moment moment);
    std::chrono::seconds DrawTime(); // To be away.
};

std::chrono::seconds ComebackTest::DrawTime()
{
    const std::array<std::pair<int, int>, 4> times{{{1, 5}, {5, 25}, {25, 70}, {70, 400}}};
    const auto [least, most] = times[std::size_t(m_world.m_chance.Range(0, int(times.size())))];
    return std::chrono::seconds(m_world.m_chance.Range(least, most));
}

bool ComebackTest::IsNow(Companion& who, Moment moment)
{
    const GameState& state = who.TheGame().State();
    const bool isFirst = state.m_totalCompletedLevels == 0;
    const bool isLast = state.m_totalCompletedLevels == 4;
    const std::string screen = who.TheScreens().State();
    if (!who.IsInMatch())
        return moment == Moment::Search && who.TheScreens().Flow().Game().m_room.IsWaitingForMatch();
    switch (moment)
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
        return who.IsAiming();
    case Moment::Roll:
        return screen == "PlayerHittingBall" && who.TheGame().Simulation().LocalBall() &&
               !who.TheGame().Simulation().LocalBall()->IsBallAtRest();
    case Moment::InTheHole:
        return screen == "Spectating";
    case Moment::LevelResults:
        return state.m_phase == GamePhase::Results;
    case Moment::NextLevelLoads:
        return state.m_phase == GamePhase::Loading && !isFirst;
    case Moment::Advert:
        return who.TheScreens().Flow().Game().m_live.m_advertising.IsShowing();
    case Moment::LastResults:
        return state.m_phase == GamePhase::Results && isLast;
    case Moment::Podium:
        return screen == "GameResults" && isLast;
    }
    return false;
}

// ---- One of three --------------------------------------------------------------------------------------------------

// Each 108 seeds have every moment with every absence and all company once, for another time.
class OneAwayTest : public ComebackTest
{
protected:
    static constexpr int Absences = 3;

    OneAwayTest() : ComebackTest("comeback", GetParam(), 3) {}

    void HappenSomething() override;

    const Moment m_moment = Moment((GetParam() - 1) % Moments);
    const Absence m_absence = Absence((GetParam() - 1) / Moments % Absences);
    const Others m_others = Others((GetParam() - 1) / (Moments * Absences) % 3);
    Companion& m_who = *m_people.front();
    bool m_hasHappened = false;
};

void OneAwayTest::HappenSomething()
{
    if (m_hasHappened || !m_who.IsInUse() || !m_who.Do([this] { return IsNow(m_who, m_moment); }))
        return;
    m_hasHappened = true;
    SendAway(m_who, m_absence, DrawTime());
}

TEST_P(OneAwayTest, GoesOn)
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

INSTANTIATE_TEST_SUITE_P(Seeds, OneAwayTest, testing::ValuesIn(Tests::WantedSeeds("COMEBACK_SEEDS", "80")));

// ---- Two of two to four ---------------------------------------------------------------------------------------------

// Somebody goes away, and somebody else within 10 s. Nobody waits for long, and whoever comes back goes on.
class TwoAwayTest : public ComebackTest
{
protected:
    enum class Host
    {
        First, // To go.
        Second,
        Neither
    };
    friend constexpr auto EnumNames(Host) { return Engine::NamesBetween<Host::First, Host::Neither>(); }

    struct Cast
    {
        int m_people;
        Host m_host;
    };
    static constexpr std::array<Cast, 8> Casts{
        {{2, Host::First},
         {2, Host::Second},
         {3, Host::First},
         {3, Host::Second},
         {3, Host::Neither},
         {4, Host::First},
         {4, Host::Second},
         {4, Host::Neither}}};

    TwoAwayTest() : ComebackTest("two_away", GetParam(), CastOf(GetParam()).m_people) {}

    static const Cast& CastOf(int seed) { return Casts[std::size_t(seed) % Casts.size()]; }
    void HappenSomething() override;
    void SendSecond(Companion& who);

    // Any 128 seeds in a row have all of that once, and each 1408 have it at every moment.
    const Host m_host = CastOf(GetParam()).m_host;
    const bool m_areFriends = GetParam() / 8 % 2 == 0;
    const Absence m_firstAbsence = Absence(GetParam() / 16 % 2);
    const Absence m_secondAbsence = Absence(GetParam() / 32 % 2);
    const bool m_doesSecondReturn = GetParam() / 64 % 2 == 0;
    const Moment m_moment = Moment(1 + GetParam() % (Moments - 1)); // All but the search.

    Companion* m_first = nullptr;
    Companion* m_second = nullptr;
    std::chrono::nanoseconds m_secondLeaves{};
};

void TwoAwayTest::HappenSomething()
{
    Engine::Random& chance = m_world.m_chance;
    if (m_first)
    {
        if (m_second && m_world.m_clock.Monotonic() >= m_secondLeaves)
            SendSecond(*std::exchange(m_second, nullptr));
        return;
    }
    const auto isOfThose = [](const auto& who, bool isHost) { return who->IsInMatch() && who->IsHost() == isHost; };
    for (auto& first : m_people)
        if (isOfThose(first, m_host == Host::First) && first->Do([&] { return IsNow(*first, m_moment); }))
            for (auto& second : m_people)
                if (first != second && !m_first && isOfThose(second, m_host == Host::Second))
                {
                    m_first = first.get();
                    m_second = second.get();
                }
    if (!m_first)
        return;
    const std::array<int, 3> longestGaps{1000, 2000, 10'000}; // Hardest while nobody has heard of the first yet.
    const int longest = longestGaps[std::size_t(chance.Range(0, int(longestGaps.size())))];
    m_secondLeaves = m_world.m_clock.Monotonic() + std::chrono::milliseconds(chance.Range(0, longest));
    SendAway(*m_first, m_firstAbsence, DrawTime());
}

// They may have seen the end by then.
void TwoAwayTest::SendSecond(Companion& who)
{
    if (who.IsInMatch())
        SendAway(who, m_secondAbsence, m_doesSecondReturn ? std::optional(DrawTime()) : std::nullopt);
}

TEST_P(TwoAwayTest, TheOthersPlayOnAndWhoReturnsGoesOn)
{
    const std::string title = Engine::Format(
        "{0}. {1} at {2}, and {3}{4}, of {5} {6}; host: {7}", GetParam(), m_firstAbsence, m_moment, m_secondAbsence,
        m_doesSecondReturn ? "" : " for good", m_people.size(), m_areFriends ? "friends" : "strangers", m_host);
    Live(
        title,
        [&]
        {
            GoHome();
            if (m_areFriends)
                Play({}, All());
            else
                Play(All(), {});
            EXPECT_TRUE(m_first || m_moment == Moment::Advert) << title; // Not everybody sees adverts.
        });
}

INSTANTIATE_TEST_SUITE_P(Seeds, TwoAwayTest, testing::ValuesIn(Tests::WantedSeeds("TWO_AWAY_SEEDS", "203")));

} // namespace Game
