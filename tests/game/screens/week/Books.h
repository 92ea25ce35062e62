#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

namespace Game
{

// All that a person has won and spent, on any phone, an entry for each time.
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
    // Of all versions of the saved game that a phone's account keeps.
    static Account ReadCloud(const std::filesystem::path& savedGames);
    // In the current application's profile, too.
    int Enter(std::int64_t coins, const std::string& occasion);
    // Nobody expects to find them any more.
    void Excuse(const Account& account, const std::string& reason);

    // Of one account what the other lacks without an excuse, a line for each entry. Empty for none.
    std::string FindMissing(const Account& from, const Account& in) const;

    static std::int64_t Total(const Account& account);
    static Account Subtract(const Account& from, const Account& what);

    const Account& All() const { return m_all; }

private:
    Account m_all;
    std::map<int, std::string> m_occasions;
    std::map<int, std::string> m_excuses;
};

} // namespace Game
