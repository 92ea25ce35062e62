#pragma once

#include "game/utils/PlayerId.h"
#include "tests/game/screens/support/PlayedPhone.h"

namespace Game
{

// How somebody is away from a match.
enum class Absence
{
    PhoneAside,
    NetworkGone,
    GameKilled,
    ServerGone, // It starts anew, without the rooms that it had.
    Advert      // It fills the phone's screen, and the game beneath it stands still.
};
constexpr auto EnumNames(Absence)
{
    return Engine::NamesBetween<Absence::PhoneAside, Absence::Advert>();
}

// Somebody who plays with others on their phone. They go where they were told to, and then shoot whenever they may.
class Companion : public PlayedPhone
{
public:
    enum class Way
    {
        None,
        Strangers, // The big button.
        OwnRoom,
        Code,
        Link
    };

    Companion(Surroundings& world, const std::string& name, bool seesAdverts);

    // To a match, from wherever they are in the menu. With a code or a link, to the room that it names.
    void Go(Way way, std::string room = {});
    // Once all friends are there.
    void StartMatch() { m_startsMatch = true; }
    void Leave() { m_isLeaving = true; }
    // They have seen the match's end there, or don't want to.
    bool IsThrough(const std::string& room) const { return m_isLeaving || (m_outcome && m_outcome->m_room == room); }

    // Of an invitation, wherever they are: also of the one that has brought them there.
    void PressLink(const std::string& room);

    // The game has just opened an advert. On a real phone it doesn't go on until that is closed.
    bool SeesAdvert();
    void GoAway(Absence absence);
    void ComeBack();
    bool IsAway() const { return m_trip && m_trip->m_end == std::chrono::nanoseconds(); }

    // The last time that they were away, until whoever looks after them forgets it.
    struct Trip
    {
        Absence m_absence;
        std::string m_room;        // Where they were before, if anywhere,
        int m_points = 0;          // and what they had there before the level.
        std::uint32_t m_match = 0; // Each one draws another number.
        bool m_isPublic = false;
        bool m_wasInLobby = false;
        int m_inARow = 1; // With less than a minute between them.
        std::chrono::nanoseconds m_start;
        std::chrono::nanoseconds m_end{}; // None yet: they are away.
    };
    const std::optional<Trip>& LastTrip() const { return m_trip; }
    void ForgetTrip() { m_trip.reset(); }

    bool IsInMenu();
    std::string Room();
    // The match of their room runs on their phone.
    bool IsInMatch();
    bool IsHost();
    bool IsRoomOpen();
    // For a moment.
    bool IsBetweenScreens();
    // Nothing is in the way of what they would do now.
    bool CanGoOn();
    int Points();   // In the match.
    bool HasBall(); // In this level, though it may have sunk already.
    bool IsAiming() { return MayShoot() && IsTouching(); }
    PlayerId Id() const { return TheGame().Player().Id(); }

    // How a match ended, as they saw it when it paid them.
    struct Outcome
    {
        std::string m_room;
        std::uint32_t m_match; // Who comes back after all others have gone may play another one there.
        std::chrono::nanoseconds m_time;
        PlayerId m_payee;
        std::map<PlayerId, int> m_points = {};
        std::set<PlayerId> m_people = {}; // Who were there.
    };
    const std::optional<Outcome>& LastOutcome() const { return m_outcome; }
    bool WasPaidFor(std::uint32_t match) const { return m_paidMatches.contains(match); }

    // Where they are, for reports.
    std::string Describe();
    // How many everybody has in the match, as they see it.
    std::string DescribePoints();

private:
    void Prepare() override;
    void Hear(Engine::MessageType type, std::string_view text) override;
    void Play() override;
    void Act(const Controls& controls) override;

    bool MayShoot();
    void WatchMatch();
    void WatchBall();
    void WatchBoosts();
    void Shoot();
    void WatchScreen();
    void CheckPay();
    int FindReward() const;

    bool TryPress(const Controls& controls, std::string_view name);
    void AnswerMessage(const Controls& controls);
    void FollowWay(const Controls& controls);
    void JoinFriends(const Controls& controls);
    void PlayMatch(const Controls& controls);
    void GoBack(const Controls& controls);

    std::chrono::nanoseconds Now() const { return m_clock->Monotonic(); }

    Surroundings& m_world;
    const bool m_seesAdverts;
    bool m_isKnown = false; // The game to its player, from an earlier run.

    Way m_way = Way::None;
    std::string m_roomToFind;
    std::chrono::nanoseconds m_nextTry{};
    bool m_startsMatch = false;
    bool m_isLeaving = false;

    std::optional<Trip> m_trip;
    int m_tripsInARow = 0;
    std::chrono::nanoseconds m_lastReturn{};
    int m_pointsBefore = 0; // This level, which begins anew when all were away.

    int m_boostsLeft = 0; // At least.

    // The match that they haven't been away from.
    struct Progress
    {
        std::string m_room;
        SubFrame m_frame;
        std::chrono::nanoseconds m_time;
    };
    std::optional<Progress> m_progress;

    std::chrono::nanoseconds m_mayShootSince{};
    std::chrono::nanoseconds m_isCoveredSince{};
    std::chrono::nanoseconds m_enteredState{};
    std::string m_message;   // That they have read.
    std::string m_exception; // That the game has only written down.

    // What they have been paid, in all.
    struct Earnings
    {
        int m_matches = 0;
        int m_experience = 0;
    };
    static Earnings CountEarnings();
    std::optional<Earnings> m_earnings; // Up to the last frame of this run.
    std::chrono::nanoseconds m_unpaidSince{};
    std::string m_lastRoom;          // In which they played.
    std::uint32_t m_lastResults = 0; // The match that they saw the end of.
    std::optional<Outcome> m_outcome;
    std::set<std::uint32_t> m_paidMatches;
};

} // namespace Game
