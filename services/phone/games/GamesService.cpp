/*
 * Answers an application's requests for cloud saves out of an account record kept on the phone. A
 * request passes through m_answers, which tells the callback whether the service works this time,
 * and the callback then reads or changes the record. Commit may leave several entries with one
 * name, and Merge brings them back to one when the game is next opened. The record is held by
 * shared_ptr, so a request that has captured it can finish after the account was changed.
 */
#include "services/phone/games/GamesService.h"

#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "packages/core/text/Base64.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

using CloudSave::SavedGame;

void GamesService::ChangeAccount(const std::filesystem::path& file)
{
    // A new record takes the place of the pointer and the old one isn't touched, so whoever still
    // holds the former account goes on with it.
    m_account = std::make_shared<KeptRecord<Account>>(file);
    if (!m_userId.empty())
        m_userId = ReadUserId(*m_account);
}

std::string GamesService::ReadUserId(KeptRecord<Account>& account)
{
    // The id is made on the first reading and stored in the same change, so later readings of this
    // record return the same one.
    return account.Change(
        [](Account& its)
        {
            if (its.m_userId.empty())
                its.m_userId = MakeUnique(16);
            return its.m_userId;
        });
}

// The phone knows its person: there is nothing to ask.
void GamesService::Authenticate(std::function<void(bool isSignedIn)> onComplete)
{
    m_answers.Give(
        Question::GamesSignIn,
        [this, onComplete = std::move(onComplete)](bool works)
        {
            if (works)
                m_userId = ReadUserId(*m_account);
            onComplete(works);
        });
}

void GamesService::OpenSavedGame(const std::string& name, Resolver resolve, OnGame onOpened)
{
    // Captures the account rather than this. Merge runs inside Change because settling a conflict
    // also removes the losing versions from the record. A name without a game gives an empty
    // SavedGame, while nullopt means that the service failed.
    m_answers.Give(
        Question::SavedGamesOpen,
        [account = m_account, name, resolve = std::move(resolve), onOpened = std::move(onOpened)](bool works)
        {
            if (!works)
                return onOpened(std::nullopt);
            onOpened(account->Change([&](Account& its) { return Merge(its, name, resolve); }));
        });
}

// The phone takes the game at once, and sees to the rest even if the application has gone or never hears of it.
void GamesService::CommitSavedGame(const std::string& name, SavedGame game, OnGame onSaved)
{
    // The record is changed here, before the answer is given, so the save doesn't depend on the
    // callback being run. The application hears of success only if the service worked both now and
    // when it answers; otherwise it gets nullopt.
    std::optional<SavedGame> saved;
    if (m_answers.Works(Question::SavedGamesSave))
        saved = m_account->Change([&](Account& account) { return Commit(account, name, std::move(game)); });
    m_answers.Give(
        Question::SavedGamesSave, [saved = std::move(saved), onSaved = std::move(onSaved)](bool works)
        { onSaved(works ? saved : std::nullopt); });
}

void GamesService::ShowSavedGame(const std::string& title, const std::string& name, OnGame onPicked)
{
    m_answers.Give(
        Question::SavedGamesOpen,
        [this, title, name, onPicked = std::move(onPicked)](bool works)
        {
            if (works)
                Offer(title, name, onPicked).Forget();
            else
                onPicked(std::nullopt);
        });
}

Engine::Task<> GamesService::Offer(std::string title, std::string name, OnGame onPicked)
{
    // Held across the wait for the sheet, so that Delete works on the account whose game was
    // shown, even if ChangeAccount came in between.
    const std::shared_ptr<KeptRecord<Account>> account = m_account;
    const std::vector<KeptGame> games = account->Read().m_games;
    const auto found = std::ranges::find(games, name, &KeptGame::m_name);
    // Takes the first entry of that name and settles no conflict. An empty version stands for no
    // game, since Commit gives a version to what it stores.
    const SavedGame game = found == games.end() ? SavedGame() : found->m_game;
    Sheet sheet{.m_from = "Saved games", .m_title = std::move(title)};
    if (game.m_version.empty())
        sheet.m_text = "There is none.";
    else
    {
        // Whole hours, then the minutes left over: 7384 seconds give 7384 / 3600 = 2 h and 123 %
        // 60 = 3 min.
        sheet.m_text = Engine::Format(
            "{0}\nPlayed for {1} h {2} min", game.m_description, game.m_playedSeconds / 3600,
            game.m_playedSeconds / 60 % 60);
        sheet.m_picture = Engine::ReadPng(game.m_coverImage);
        sheet.m_buttons = {{"PhoneOpenGame", "Open"}, {"PhoneDeleteGame", "Delete"}};
    }
    sheet.m_buttons.push_back({"PhoneCancel", "Cancel"});
    const std::string pressed = co_await ShowSheet(std::move(sheet));
    if (pressed == "PhoneDeleteGame")
        Delete(*account, name);
    // Delete and cancel both end in nullopt, so the caller can't tell them apart.
    onPicked(pressed == "PhoneOpenGame" ? std::optional(game) : std::nullopt);
}

void GamesService::DeleteSavedGame(const std::string& name, std::function<void(bool isDeleted)> onComplete)
{
    m_answers.Give(
        Question::SavedGamesSave,
        [account = m_account, name, onComplete = std::move(onComplete)](bool works)
        {
            if (works)
                Delete(*account, name);
            onComplete(works);
        });
}

void GamesService::Delete(KeptRecord<Account>& account, const std::string& name)
{
    // Removes all versions of the name; one left behind would turn up as the saved game at the
    // next opening.
    account.Change(
        [&name](Account& its)
        { return std::erase_if(its.m_games, [&name](const KeptGame& kept) { return kept.m_name == name; }); });
}

SavedGame GamesService::Merge(Account& account, const std::string& name, const Resolver& resolve)
{
    const auto isIt = [&name](const KeptGame& kept) { return kept.m_name == name; };
    const auto original = std::ranges::find_if(account.m_games, isIt);
    if (original == account.m_games.end())
        return {};
    // The entry at original is the winner so far. When resolve returns true the other one is
    // swapped into its place, and the loser is erased. With A, B and C, true for (A, B) and false
    // for (B, C) leave B. Erasing keeps original valid because it lies before the erased entry.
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
    // Looks for the very version that the application had opened. If two phones open "a" and the
    // first saves, "a" becomes "b"; the second finds no "a" and adds an entry of its own, for
    // Merge to settle.
    const auto opened = std::ranges::find_if(
        account.m_games,
        [&](const KeptGame& kept) { return kept.m_name == name && kept.m_game.m_version == game.m_version; });
    // Only after the search, which compares with the version the game came with.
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
    archive.Field("playedSeconds", m_game.m_playedSeconds);
    // The same code serves reading and writing: the image is encoded, the archive takes or
    // replaces the text, and the result is decoded again. When writing, this gives back the same
    // bytes.
    std::string cover = Core::ToBase64(m_game.m_coverImage);
    archive.Field("cover", cover);
    m_game.m_coverImage = Core::FromBase64(cover);
}

void GamesService::Account::Visit(Engine::Archive& archive)
{
    archive.Field("user", m_userId);
    archive.Field("savedGames", m_games);
}

} // namespace Phones
