#pragma once

#include "engine/async/Task.h"
#include "packages/cloudsave/GamesSdk.h"
#include "services/phone/Answers.h"
#include "services/phone/KeptRecord.h"

#include <memory>
#include <vector>

namespace Phones
{

// The person's games account, with saved games in a folder that all their phones have in common.
class GamesService : public CloudSave::GamesSdk
{
public:
    // The answers have to outlive it.
    GamesService(const Answers& answers, const std::filesystem::path& file)
        : m_answers(answers),
          m_account(std::make_shared<KeptRecord<Account>>(file))
    {
    }

    // Somebody else has the phone now, and is signed in if the last one was. What was asked before is answered from the
    // former account.
    void ChangeAccount(const std::filesystem::path& file);

    void Authenticate(std::function<void(bool isSignedIn)> onComplete) override;
    std::string UserId() const override { return m_userId; }
    void OpenSavedGame(const std::string& name, Resolver resolve, OnGame onOpened) override;
    void CommitSavedGame(const std::string& name, CloudSave::SavedGame game, OnGame onSaved) override;
    void ShowSavedGame(const std::string& title, const std::string& name, OnGame onPicked) override;
    void DeleteSavedGame(const std::string& name, std::function<void(bool isDeleted)> onComplete) override;

private:
    struct KeptGame
    {
        std::string m_name;
        CloudSave::SavedGame m_game;
        void Visit(Engine::Archive& archive);
    };
    struct Account
    {
        std::string m_userId;
        std::vector<KeptGame> m_games; // With the same name: versions that nobody has decided between.
        void Visit(Engine::Archive& archive);
    };

    Engine::Task<> Offer(std::string title, std::string name, OnGame onPicked);
    static void Delete(KeptRecord<Account>& account, const std::string& name);
    static std::string ReadUserId(KeptRecord<Account>& account);
    static CloudSave::SavedGame Merge(Account& account, const std::string& name, const Resolver& resolve);
    static CloudSave::SavedGame Commit(Account& account, const std::string& name, CloudSave::SavedGame game);

    const Answers& m_answers;
    std::shared_ptr<KeptRecord<Account>> m_account;
    std::string m_userId; // Empty as long as nobody is signed in on this phone.
};

} // namespace Phones
