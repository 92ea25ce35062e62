#include "tests/game/screens/week/Books.h"

#include "engine/json/JSON.h"
#include "engine/text/Format.h"
#include "game/profile/PlayerProfile.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"
#include "packages/core/text/Base64.h"

#include <fstream>
#include <sstream>

namespace Game
{

namespace
{

constexpr std::string_view Key = "TestsBook";

Books::Account Parse(const std::string& text)
{
    Books::Account account;
    std::istringstream words(text);
    for (std::pair<int, std::int64_t> entry; words >> entry.first >> entry.second;)
        account.insert(entry);
    return account;
}

} // namespace

Books::Account Books::ReadProfile()
{
    return Parse(PlayerProfile::GetString(Key, ""));
}

Books::Account Books::ReadSave(const std::vector<std::uint8_t>& save)
{
    const Core::KeyValueSaveMemoryStream stream("save", save);
    return Parse(Core::KeyValueSave::PeekChunkFromFile(stream, PlayerProfile::PLAYER_PROFILE_CHUNK).GetString(Key, ""));
}

Books::Account Books::ReadCloud(const std::filesystem::path& savedGames)
{
    using Engine::JsonDictionary;
    Account all;
    std::ifstream file(savedGames);
    const Engine::JsonValue saved = Engine::JSON::Deserialise(std::string(std::istreambuf_iterator<char>(file), {}));
    const auto* games =
        saved.As<JsonDictionary>() ? saved.As<JsonDictionary>()->Find<Engine::JsonList>("savedGames") : nullptr;
    if (!games)
        return all;
    for (const Engine::JsonValue& game : *games)
    {
        const Engine::JsonValue blob = Engine::JSON::Parse(game.As<JsonDictionary>()->Get<std::string>("data"));
        const std::string data = Core::FromBase64(blob.As<JsonDictionary>()->Get<std::string>("ProfileSaveData"));
        all.merge(ReadSave({data.begin(), data.end()}));
    }
    return all;
}

void Books::Enter(int number, std::int64_t coins, const std::string& occasion)
{
    m_all[number] = coins;
    m_occasions[number] = occasion;
    PlayerProfile::SetString(Key, PlayerProfile::GetString(Key, "") + Engine::Format("{0} {1} ", number, coins));
}

// They may have chosen before, and the game has died before it did so.
void Books::Choose(const Account& game, const Account& other)
{
    for (const auto& [number, coins] : game)
        m_givenUp.erase(number);
    for (const auto& [number, coins] : Subtract(other, game))
        m_givenUp.insert(number);
}

Books::Account Books::FindNews(Account from, const Account& in) const
{
    std::erase_if(
        from,
        [&](const auto& entry)
        {
            const int number = entry.first;
            return !m_all.contains(number) || in.contains(number) || m_bought.contains(number) ||
                   m_givenUp.contains(number);
        });
    return from;
}

std::string Books::FindMissing(const Account& from, const Account& in) const
{
    std::string missing;
    for (const auto& [number, coins] : FindNews(from, in))
        if (!m_excused.contains(number))
            missing += Engine::Format("\n  {0}: {1} coins, {2}", number, coins, m_occasions.at(number));
    return missing;
}

std::int64_t Books::Total(const Account& account)
{
    std::int64_t total = 0;
    for (const auto& [number, coins] : account)
        total += coins;
    return total;
}

Books::Account Books::Subtract(const Account& from, const Account& what)
{
    Account rest = from;
    std::erase_if(rest, [&what](const auto& entry) { return what.contains(entry.first); });
    return rest;
}

} // namespace Game
