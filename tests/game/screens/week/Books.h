#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace Game
{

// All that a person has won and spent, on any phone, an entry for each time. No two people's have the same number, and
// later ones have a higher one.
//
// The profile of the phone gets the entry's number and coins in the same moment as the coins themselves. So each
// profile tells what it has come from, wherever it was saved or loaded.
class Books
{
public:
    // A profile's entries, with the coins that each brought: less than 0 when they were spent, and 0 for anything else
    // that was won.
    using Account = std::map<int, std::int64_t>;

    static Account ReadProfile();
    static Account ReadSave(const std::vector<std::uint8_t>& save);
    // Of all versions of the saved game that a phone's account keeps.
    static Account ReadCloud(const std::filesystem::path& savedGames);
    // In the current application's profile, too.
    void Enter(int number, std::int64_t coins, const std::string& occasion);
    // They may be lost.
    void Excuse(const Account& account) { m_excused.merge(Account(account)); }
    // An order has brought it. That is told from the shop's own books, whatever game goes on.
    void LeaveToShop(int entry) { m_bought.insert(entry); }
    // The player goes on with one game, and without what only the other has.
    void Choose(const Account& game, const Account& other);

    // Of one account what the other lacks without an excuse, a line for each entry. Empty for none. Here and below,
    // what others have done doesn't count.
    std::string FindMissing(const Account& from, const Account& in) const;
    // Whether one account has anything that the player would have to weigh against the other.
    bool HasNews(const Account& from, const Account& in) const { return !FindNews(from, in).empty(); }

    static std::int64_t Total(const Account& account);
    static Account Subtract(const Account& from, const Account& what);

    const Account& All() const { return m_all; }

private:
    Account FindNews(Account from, const Account& in) const;

    Account m_all;
    std::map<int, std::string> m_occasions;
    Account m_excused;
    std::set<int> m_bought;
    std::set<int> m_givenUp;
};

} // namespace Game
