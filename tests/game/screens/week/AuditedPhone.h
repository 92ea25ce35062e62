#pragma once

#include "tests/game/screens/support/PlayedPhone.h"
#include "tests/game/screens/week/Books.h"

namespace Game
{

class AuditedPhone;

// Who plays, on whatever phone.
struct Person
{
    std::string m_name;
    std::filesystem::path m_accountFolder; // What the phones' services keep for them.
    Books m_books = {};

    Books::Account ReadCloud() const { return Books::ReadCloud(m_accountFolder / "games.json"); }
};

// What the phones have in common.
struct World : Surroundings
{
    std::vector<Person> m_people;
    AuditedPhone* m_active = nullptr; // That moves now.
    int m_lastEntry = 0;              // In anybody's books.
    // As a phone changed hands. The shop's answer, which names nobody, may have come to the next person: they have the
    // goods, too.
    std::vector<Phones::Order> m_openOrders = {};
    std::map<std::string, Person*> m_users = {}; // By the accounts of the phones' services.

    // Who has begun that game. Null when there is nothing in it.
    Person* OwnerOf(const Books::Account& account);
};

// A phone, where services, the network, the disk and the clock do as they like for a while, and the game may be killed
// in mid-write. All that is won and spent there is entered in the books of the person who is signed in.
class AuditedPhone : public PlayedPhone
{
public:
    AuditedPhone(World& world, std::string name, Person& person);

    // Puts the phone down. A game that waits isn't told.
    void SignIn(Person& person);
    const Person& Who() const { return *m_person; }
    void TurnOff();
    // Of the game, for the next phone.
    void MakeCopy();
    // By a new phone with that one's last copy, if there is one.
    void Replace(const AuditedPhone& copied);
    // In the middle of one of the next writes, or a little later when there are none.
    void KillSoon();

    // Into any time zone. To a phone, summer time is one, too.
    void Travel();
    void DrawTrouble();
    void MakePeace();
    // The person only closes what is open, and answers questions.
    void SetResting(bool isResting) { m_isResting = isResting; }

    Backend::TestBackEnd::Way FindWay();
    const Books::Account& Account() const { return m_now.m_account; }
    // Whether the game has anything in it that somebody else has done.
    bool HasOthersGame() const { return !Books::Subtract(m_now.m_account, m_person->m_books.All()).empty(); }
    // Which game the person keeps.
    bool IsAsking() const { return IsInUse() && State() == "CloudConflict"; }
    int Kills() const { return m_kills; }

private:
    void Prepare() override;
    void Live(const std::function<void()>& moment) override;
    void Enter(const std::string& state) override;
    void Act(const Controls& controls) override;

    std::filesystem::path CopyFolder() const { return GameFolder() += ".copy"; }
    void DrawAnswers();
    bool HasRoom(const std::filesystem::path& file);
    void DieWithBooks(const std::string& occasion);
    void BuryWithBooks();

    void ResumeBooks();
    void KeepBooks();
    void EnterCoins(const std::string& occasion);

    void HurryMatch();
    const Script::Control* Choose(const Controls& controls);
    void Decide(bool takesCloud, const CloudSave::CloudProfile& its);

    World& m_world;
    Person* m_person;      // Who is signed in,
    const Person* m_owner; // and whose game is there.
    bool m_isKind = true;
    bool m_isFull = false;
    bool m_isResting = false;

    std::optional<int> m_writesLeft; // Before the game is killed,
    int m_framesLeft = 0;            // and when there are none.
    int m_kills = 0;
    std::set<const Person*> m_mayAskAgain; // The game may have died before it did what they chose.

    std::string m_savedFor;   // Whose game was on the disk last.
    Books::Account m_saved;   // What the next game has to find,
    Books::Account m_unsaved; // and what it may: all that was done here since the disk last took everything.
    bool m_wasFull = false;

    // Of the game that runs.
    struct Now
    {
        Books::Account m_account; // What the profile has come from,
        std::string m_belongings; // and what it has beside coins, as of the last frame.
        bool m_isPaid = false;    // The last that came. CheckOrders sees to it, whatever game goes on.
        bool m_hasChosen = false;
    };
    Now m_now;
};

} // namespace Game
