#pragma once

#include "game/screens/start/GameOnPhone.h"
#include "packages/script/Whim.h"
#include "services/rooms/server/LocalServer.h"
#include "services/rooms/transport/DelayedLink.h"
#include "tests/game/screens/week/Books.h"
#include "tests/game/screens/week/Diary.h"
#include "tests/services/backend/TestBackEnd.h"

namespace Game
{

class PlayedPhone;

// What the person's phones have in common.
struct Surroundings
{
    std::filesystem::path m_folder; // Each phone has one of its own below it, and so has the person's account.
    Engine::Random m_chance;
    Engine::VirtualClockSource m_clock = Engine::VirtualClockSource(); // The true time.
    Rooms::LocalServer m_rooms{m_clock};
    Backend::TestBackEnd m_backEnd{m_clock};
    Books m_books = {};
    Diary m_diary = {};
    PlayedPhone* m_active = nullptr; // That moves now.

    std::filesystem::path AccountFolder() const { return m_folder / "account"; }
    bool Happens(int oneIn) { return m_chance.Range(0, oneIn) == 0; }
};

// A phone with the game, played by a person who presses what they see. The game may end at any moment: the next one
// finds what was on the disk.
//
// A fault is an exception.
class PlayedPhone
{
public:
    PlayedPhone(Surroundings& world, std::string name);

    // Begins the game, or comes back to it.
    void PickUp();
    // Goes on to something else. The game waits, unless the phone ends it.
    void PutDown();
    void TurnOff();
    bool IsOn() const { return m_run.has_value(); }
    // In the middle of one of the next writes, or a little later when there are none.
    void KillSoon();

    // A frame, in which a game that has been put down doesn't go on. All phones' clocks pass by the same time.
    void Step(std::chrono::nanoseconds time);

    // For a while the services, the network, the disk and the clock do as they like.
    void DrawTrouble();
    void MakePeace();
    // The person only closes what is open, and answers questions.
    void SetResting(bool isResting) { m_isResting = isResting; }

    Backend::TestBackEnd::Way FindWay();
    template<class F>
    auto Do(F&& action)
    {
        return m_run->m_game.Application().Do(std::forward<F>(action));
    }
    const Books::Account& Account() const { return m_run->m_account; }
    RiroGame& TheGame() { return m_run->m_game; }
    Phones::Phone& ThePhone() { return m_run->m_phone; }
    const std::string& Name() const { return m_name; }
    int Kills() const { return m_kills; }

private:
    struct Run : GameOnPhone
    {
        explicit Run(PlayedPhone& phone);

        Books::Account m_account; // What the profile has come from,
        std::string m_belongings; // and what it has beside coins, as of the last frame.
        bool m_isPaid = false;    // The last that came. CheckOrders sees to it, whatever game goes on.
        std::int64_t m_coins = 0; // Right now.
        std::string m_state;      // Of the screens.
        bool m_hasChosen = false;
        std::chrono::nanoseconds m_lastControl; // When there was something to press.
        std::chrono::nanoseconds m_nextPress;
        std::optional<Engine::Vector2> m_finger; // Where it is down.
    };

    void TurnOn();
    void Live(const std::function<void()>& moment);
    void SetAway(bool isAway);
    std::filesystem::path GameFolder() const { return m_folder / "game"; }
    bool HasRoom(const std::filesystem::path& file);
    void Die(const std::string& occasion);
    void Bury();

    void ResumeBooks();
    void KeepBooks();
    void EnterCoins(const std::string& occasion);
    [[noreturn]] void Fail(const std::string& fault) const;

    void Play();
    void Enter(const std::string& state);
    void HurryMatch();
    const Script::Control* Choose(const std::vector<Script::Control>& controls);
    void Press(const Script::Control& control);
    void Decide(bool takesCloud);

    Surroundings& m_world;
    const std::string m_name;
    const std::filesystem::path m_folder;
    std::shared_ptr<Engine::VirtualClockSource> m_clock = std::make_shared<Engine::VirtualClockSource>();
    Rooms::LinkConditions m_network;
    bool m_isKind = true;
    bool m_isFull = false;
    bool m_isResting = false;
    bool m_isAway = false;

    std::optional<int> m_writesLeft; // Before the game is killed,
    int m_framesLeft = 0;            // and when there are none.
    bool m_isDead = false;           // The last frame is still to end.
    int m_kills = 0;
    bool m_mayAskAgain = false; // The game may have died before it did what the player chose.

    Books::Account m_saved;   // What the next game has to find,
    Books::Account m_unsaved; // and what it may.
    bool m_wasFull = false;

    std::optional<Run> m_run;
};

} // namespace Game
