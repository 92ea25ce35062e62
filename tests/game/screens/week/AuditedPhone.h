#pragma once

#include "tests/game/screens/support/PlayedPhone.h"
#include "tests/game/screens/week/Books.h"

namespace Game
{

class AuditedPhone;

// What the person's phones have in common.
struct World : Surroundings
{
    Books m_books = {};
    AuditedPhone* m_active = nullptr; // That moves now.

    std::filesystem::path AccountFolder() const { return m_folder / "account"; }
};

// One of a person's phones, where services, the network, the disk and the clock do as they like for a while, and the
// game may be killed in mid-write. All that is won and spent there is entered in the books.
class AuditedPhone : public PlayedPhone
{
public:
    AuditedPhone(World& world, std::string name);

    void TurnOff();
    // In the middle of one of the next writes, or a little later when there are none.
    void KillSoon();

    void DrawTrouble();
    void MakePeace();
    // The person only closes what is open, and answers questions.
    void SetResting(bool isResting) { m_isResting = isResting; }

    Backend::TestBackEnd::Way FindWay();
    const Books::Account& Account() const { return m_now.m_account; }
    int Kills() const { return m_kills; }

private:
    void Prepare() override;
    void Live(const std::function<void()>& moment) override;
    void Enter(const std::string& state) override;
    void Act(const Controls& controls) override;

    bool HasRoom(const std::filesystem::path& file);
    void DieWithBooks(const std::string& occasion);
    void BuryWithBooks();

    void ResumeBooks();
    void KeepBooks();
    void EnterCoins(const std::string& occasion);

    void HurryMatch();
    const Script::Control* Choose(const Controls& controls);
    void Decide(bool takesCloud);

    World& m_world;
    bool m_isKind = true;
    bool m_isFull = false;
    bool m_isResting = false;

    std::optional<int> m_writesLeft; // Before the game is killed,
    int m_framesLeft = 0;            // and when there are none.
    int m_kills = 0;
    bool m_mayAskAgain = false; // The game may have died before it did what the player chose.

    Books::Account m_saved;   // What the next game has to find,
    Books::Account m_unsaved; // and what it may.
    bool m_wasFull = false;

    // Of the game that runs.
    struct Now
    {
        Books::Account m_account; // What the profile has come from,
        std::string m_belongings; // and what it has beside coins, as of the last frame.
        bool m_isPaid = false;    // The last that came. CheckOrders sees to it, whatever game goes on.
        std::int64_t m_coins = 0; // Right now.
        bool m_hasChosen = false;
    };
    Now m_now;
};

} // namespace Game
