#pragma once

#include "engine/time/ClockSource.h"
#include "game/start/RiroGame.h"
#include "services/rooms/protocol/Messages.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tools/hostile_peer/match/Forger.h"

#include <deque>

namespace Rooms
{
class Client;
} // namespace Rooms

// A player who wants to spoil the match for everybody else. Theirs is an honest game, which joins and plays as all do;
// what it says to the room can be kept back, changed or said again, and more is said beside it. Each seed has its own
// few ways, which it follows at its own rates, and comes back whenever it is thrown out.
class Liar
{
public:
    Liar(
        std::uint32_t seed, Game::PlayerId userId, std::shared_ptr<const Engine::VirtualClockSource> clock,
        const Rooms::Connector& connector);

    // Two who work together: as host, one throws nobody out, and the other follows and lets all wait for its inputs.
    static void Conspire(Liar& host, Liar& idler);

    // A frame. It comes when told, and lies a little later.
    void Step();
    void Come() { m_hasCome = true; }
    void Go();

    std::string Describe() const; // What it does.

private:
    class TappedLink;

    // Something that it does, so often each second while it does it.
    struct Way
    {
        const char* m_name;
        void (Liar::*m_act)();
        double m_rate;
        double m_due = 0;
    };

    void ChooseWays();
    void Act();
    void Return();
    Engine::Task<bool> Join();
    bool MayPass(std::span<const std::byte> request);

    void SaySomething();
    void SayTheUsual();
    void SayAgain();
    void SendPacket();
    void Decide();
    void ChangeMatch();
    void ChangeOwnProperties();
    void ChangeRoomProperties();
    void ChangeRoomOptions();
    void Kick();
    void AskForOtherHost();
    void Leave();
    void Drop();
    void Freeze();
    void SlowDown();
    void KeepBack();
    void SpareAll();
    void FallSilent();

    Rooms::Client& Client() const;
    std::int32_t SomeActor();
    void Raise(std::uint8_t code, Rooms::EventContent content);
    void Say(Rollback::MessageType type);
    std::chrono::nanoseconds Now() const { return m_clock->Monotonic(); }

    Forger m_forger;
    std::shared_ptr<const Engine::VirtualClockSource> m_clock;
    Rooms::LinkConditions m_conditions{};
    std::deque<Rooms::Bytes> m_heard; // What anybody said, to be said again.
    Game::LocalPlayer m_identity;     // The present one.
    Game::RiroGame m_game;
    std::vector<Way> m_ways;
    Rollback::MessageType m_usual{};
    const Liar* m_leader = nullptr; // Whom it follows into rooms.
    std::optional<Engine::Task<bool>> m_joining;
    std::chrono::nanoseconds m_frozenUntil{};
    std::chrono::nanoseconds m_returnsAt{};
    int m_keptBack = 0; // Messages of the game that don't get out.
    bool m_sparesAll = false;
    bool m_isSilent = false; // But for what keeps its connection.
    bool m_hasCome = false;
    bool m_changesIdentity = m_forger.Chance(3);
};
