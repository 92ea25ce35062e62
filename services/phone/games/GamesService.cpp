#include "services/phone/games/GamesService.h"

#include "engine/objects/Values.h"

namespace Phones
{

using CloudSave::SavedGame;

// The phone knows its person: there is nothing to ask.
void GamesService::Authenticate(std::function<void(bool isSignedIn)> onComplete)
{
    m_answers.Give(
        Question::GamesSignIn,
        [this, onComplete = std::move(onComplete)](bool works)
        {
            if (works)
                m_userId = m_account.Change(
                    [](Account& account)
                    {
                        if (account.m_userId.empty())
                            account.m_userId = MakeUnique(16);
                        return account.m_userId;
                    });
            onComplete(works);
        });
}

void GamesService::OpenSavedGame(const std::string& name, Resolver resolve, OnGame onOpened)
{
    m_answers.Give(
        Question::SavedGamesOpen,
        [this, name, resolve = std::move(resolve), onOpened = std::move(onOpened)](bool works)
        {
            if (!works)
                return onOpened(std::nullopt);
            onOpened(m_account.Change([&](Account& account) { return Merge(account, name, resolve); }));
        });
}

void GamesService::CommitSavedGame(const std::string& name, SavedGame game, OnGame onSaved)
{
    m_answers.Give(
        Question::SavedGamesSave,
        [this, name, game = std::move(game), onSaved = std::move(onSaved)](bool works)
        {
            if (!works)
                return onSaved(std::nullopt);
            onSaved(m_account.Change([&](Account& account) { return Commit(account, name, game); }));
        });
}

SavedGame GamesService::Merge(Account& account, const std::string& name, const Resolver& resolve)
{
    const auto isIt = [&name](const KeptGame& kept) { return kept.m_name == name; };
    const auto original = std::ranges::find_if(account.m_games, isIt);
    if (original == account.m_games.end())
        return {};
    for (auto other = original + 1;
         (other = std::find_if(other, account.m_games.end(), isIt)) != account.m_games.end();)
    {
        if (resolve(original->m_game, other->m_game))
            std::swap(*original, *other);
        other = account.m_games.erase(other);
    }
    return original->m_game;
}

// Another phone may have saved since the game was opened.
SavedGame GamesService::Commit(Account& account, const std::string& name, SavedGame game)
{
    const auto opened = std::ranges::find_if(
        account.m_games,
        [&](const KeptGame& kept) { return kept.m_name == name && kept.m_game.m_version == game.m_version; });
    game.m_version = MakeUnique(16);
    if (opened != account.m_games.end())
        opened->m_game = game;
    else
        account.m_games.push_back({name, game});
    return game;
}

void GamesService::KeptGame::Visit(Engine::Archive& archive)
{
    archive.Field("name", m_name);
    archive.Field("version", m_game.m_version);
    archive.Field("description", m_game.m_description);
    archive.Field("data", m_game.m_data);
}

void GamesService::Account::Visit(Engine::Archive& archive)
{
    archive.Field("user", m_userId);
    archive.Field("savedGames", m_games);
}

} // namespace Phones
