#include "tests/game/screens/day/Company.h"

using namespace std::chrono_literals;

namespace Game
{

Company::Company(const std::string& name, int seed, int people)
    : m_folder(std::filesystem::path(testing::TempDir()) / (name + std::to_string(seed))),
      m_world{m_folder, Engine::Random(std::uint64_t(seed))}
{
    for (int i = 0; i < people; ++i)
    {
        const bool seesAdverts = i == 0 || !m_world.Happens(5);
        m_people.push_back(std::make_unique<Companion>(m_world, std::string(1, char('A' + i)), seesAdverts));
        m_people.back()->PickUp();
    }
}

Company::~Company()
{
    m_people.clear();
    std::filesystem::remove_all(m_folder);
}

void Company::Step()
{
    constexpr auto Frame = 50ms;
    m_world.Pass(Frame);
    for (auto& person : m_people)
    {
        const auto due = m_returns.find(person.get());
        if (person->IsAway() && due != m_returns.end() && m_world.m_clock.Monotonic() >= due->second)
            person->ComeBack();
        person->Step(Frame);
    }
    if (m_isPlaying)
    {
        HappenSomething();
        ShowAdverts();
    }
    if (m_world.m_clock.Monotonic() < m_nextLook)
        return;
    m_nextLook = m_world.m_clock.Monotonic() + 1s;
    Watch();
}

// Some look at what is advertised.
void Company::ShowAdverts()
{
    constexpr auto OnAnotherPage = 60s;
    for (auto& person : m_people)
    {
        if (!person->SeesAdvert())
            continue;
        const auto usual = std::chrono::milliseconds(m_world.m_chance.Range(5000, 35'000));
        const bool isInterested = m_world.Happens(10) && m_areAdvertsInteresting;
        SendAway(*person, Absence::Advert, isInterested ? OnAnotherPage : usual);
        ++m_adverts;
    }
}

void Company::Pass(std::chrono::nanoseconds time)
{
    WaitFor(time, [] { return false; });
}

Company::People Company::All() const
{
    People all;
    for (const auto& person : m_people)
        all.push_back(person.get());
    return all;
}

void Company::Fail(const std::string& fault) const
{
    std::string text = m_world.m_diary.Time() + " " + fault;
    for (const auto& person : m_people)
        text += "\n  " + person->Name() + ": " + person->Describe();
    throw std::runtime_error(text);
}

// ---- Together -------------------------------------------------------------------------------------------------------

void Company::Play(const People& strangers, const People& friends)
{
    constexpr auto LongestMatch = 5min;
    m_world.m_diary.BeginDay();
    m_isPlaying = true;
    for (Companion* stranger : strangers)
    {
        stranger->Go(Companion::Way::Strangers);
        Pass(std::chrono::milliseconds(m_world.m_chance.Range(0, 500)));
    }
    Meet(strangers, 12s);
    if (!friends.empty())
        Gather(friends);
    WaitFor(LongestMatch, [this] { return AreHome(); });
    GoHome();
}

void Company::Gather(const People& friends)
{
    Companion& host = *friends.front();
    host.Go(Companion::Way::OwnRoom);
    Meet({&host}, 15s);
    if (host.Room().empty())
        return; // Something has come between.
    for (Companion* each : friends)
        if (each != &host)
            each->Go(m_world.Happens(2) ? Companion::Way::Code : Companion::Way::Link, host.Room());
    Meet(friends, 25s);
    for (Companion* each : friends)
        each->StartMatch();
}

// All of them get into one match, but for those to whom something has happened on the way.
void Company::Meet(const People& people, std::chrono::nanoseconds patience)
{
    const auto isDisturbed = [](const Companion* who) { return who->LastTrip().has_value(); };
    const auto areTogether = [&]
    {
        std::set<std::string> rooms;
        for (Companion* who : people)
            if (!isDisturbed(who))
                rooms.insert(who->IsInMatch() ? who->Room() : "");
        return rooms.empty() || (rooms.size() == 1 && !rooms.contains(""));
    };
    if (WaitFor(patience, areTogether))
        return;
    const bool wasServerGone = m_world.m_clock.Monotonic() < m_serverReturn + patience;
    if (!wasServerGone || !WaitFor(patience, areTogether))
        Fail("They don't meet");
}

bool Company::AreHome() const
{
    const auto isGone = [this](const auto& who) { return who->IsAway() && !m_returns.contains(who.get()); };
    return std::ranges::all_of(m_people, [&](auto& who) { return who->IsInMenu() || isGone(who); });
}

void Company::GoHome()
{
    m_isPlaying = false;
    WaitFor(1min, [this] { return m_world.m_rooms.IsRunning(); });
    for (auto& person : m_people)
    {
        person->ComeBack();
        person->Leave();
    }
    for (int time = 0; time < 2; ++time) // A link may have waited for the menu.
    {
        if (!WaitFor(1min, [this] { return AreHome(); }))
            Fail("Somebody doesn't come home");
        Pass(1s);
    }
}

void Company::SendAway(Companion& who, Absence absence, std::optional<std::chrono::nanoseconds> time)
{
    who.GoAway(absence);
    m_returns.erase(&who);
    if (time)
        m_returns[&who] = m_world.m_clock.Monotonic() + *time;
}

void Company::EndServer(std::chrono::nanoseconds time)
{
    m_world.m_rooms.End();
    m_serverReturn = m_world.m_clock.Monotonic() + time;
    for (auto& person : m_people)
        if (!person->IsAway() && !person->Room().empty())
            SendAway(*person, Absence::ServerGone, time);
}

void Company::Watch()
{
    if (!m_world.m_rooms.IsRunning() && m_world.m_clock.Monotonic() >= m_serverReturn)
        m_world.m_rooms.Start();
    for (auto& one : m_people)
    {
        CheckReturn(*one);
        for (auto& other : m_people)
            if (one < other)
            {
                CheckMatch(*one, *other);
                CheckOutcomes(*one, *other);
            }
    }
}

// Whoever was away for a while is like the others by now.
bool Company::IsCalm(const Companion& who) const
{
    constexpr auto Moment = 12s;
    return !who.LastTrip() || (!who.IsAway() && m_world.m_clock.Monotonic() - who.LastTrip()->m_end > Moment);
}

void Company::CheckReturn(Companion& who) const
{
    constexpr auto Earliest = 6s;
    constexpr auto Latest = 10s;
    if (!who.LastTrip() || who.IsAway() || !m_world.m_rooms.IsRunning())
        return;
    const std::chrono::nanoseconds time = m_world.m_clock.Monotonic() - std::max(who.LastTrip()->m_end, m_serverReturn);
    if (time < Earliest)
        return;
    const std::string loss = who.CanGoOn() ? FindLoss(who) : "can't go on";
    if (loss.empty())
        who.ForgetTrip();
    else if (time > Latest && !who.IsBetweenScreens()) // Rewards may follow each other as fast as the looks.
        Fail(who.Name() + " is back, and " + loss);
}

// The room has held the place, whoever else is away. But a server that was gone has no rooms, and a new run of the game
// finds only one where somebody is already.
std::string Company::FindLoss(Companion& who) const
{
    const Companion::Trip& trip = *who.LastTrip();
    constexpr int MostInARow = 3; // Then the others go on without them.
    constexpr auto ShortAdvert = 25s;
    const auto held = trip.m_isPublic ? 40s : 290s;
    const bool isServerNew = trip.m_start < m_serverReturn;
    const auto isThere = [&](const auto& other)
    {
        if (isServerNew && !other->IsRoomOpen()) // The match has begun from its lobby once more.
            return false;
        return other.get() != &who && (IsCalm(*other) || trip.m_absence == Absence::ServerGone) && other->IsInMatch() &&
               other->Room() == trip.m_room && other->TheGame().State().m_botNameShuffleSeed == trip.m_match;
    };
    const bool mustMeet = isServerNew || trip.m_absence == Absence::GameKilled;
    const bool isFirstBack = trip.m_absence == Absence::GameKilled && trip.m_end < m_serverReturn + 3s;
    if (trip.m_room.empty() || trip.m_end - trip.m_start > held || who.IsThrough(trip.m_room) ||
        who.WasPaidFor(trip.m_match) || isFirstBack || trip.m_inARow > MostInARow ||
        (trip.m_isPublic && (trip.m_wasInLobby || trip.m_absence == Absence::GameKilled)) ||
        (mustMeet && std::ranges::none_of(m_people, isThere)))
        return {};
    if (who.Room() != trip.m_room)
        return "not in " + trip.m_room + ", which has held the place";
    const bool isNextMatch = who.TheGame().State().m_botNameShuffleSeed != trip.m_match;
    const bool wasShort = trip.m_inARow == 1 && trip.m_end - trip.m_start <= ShortAdvert;
    if (trip.m_absence == Absence::Advert && wasShort && !isNextMatch && !who.HasBall())
        return "has no ball after the advert";
    return who.Points() < trip.m_points && !isNextMatch
               ? Engine::Format("has {0} points of {1}", who.Points(), trip.m_points)
               : "";
}

// News takes a moment from one phone to the other.
void Company::CheckMatch(Companion& one, Companion& other)
{
    constexpr int MostLooks = 5;
    int& disagreements = m_disagreements[{&one, &other}];
    const bool areTogether =
        IsCalm(one) && IsCalm(other) && one.IsInMatch() && other.IsInMatch() && one.Room() == other.Room();
    const std::string points = areTogether ? one.DescribePoints() : "";
    const std::string others = areTogether ? other.DescribePoints() : "";
    disagreements = points == others ? 0 : disagreements + 1;
    if (disagreements > MostLooks)
        Fail(Engine::Format("{0} sees {1}, and {2} sees {3}", one.Name(), points, other.Name(), others));
}

// The last match has paid them for the same standings. Who came back later may be missing from some, or remember more
// of the match than whoever had taken it up without them.
void Company::CheckOutcomes(const Companion& one, const Companion& other) const
{
    constexpr auto Moment = 5s;
    const auto& its = one.LastOutcome();
    const auto& others = other.LastOutcome();
    if (!its || !others || its->m_room != others->m_room || std::chrono::abs(its->m_time - others->m_time) > Moment)
        return;
    const auto& [first, second] = std::minmax(*its, *others, [](auto& a, auto& b) { return a.m_time < b.m_time; });
    if (!first.m_people.contains(second.m_payee))
        return;
    for (const auto& [player, points] : its->m_points)
        if (const auto same = others->m_points.find(player); same != others->m_points.end() && same->second != points)
            Fail(Engine::Format(
                "{0} was paid when {1} had {2} points, and {3} for {4}", one.Name(), player, points, other.Name(),
                same->second));
}

} // namespace Game
