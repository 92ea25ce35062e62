#include "packages/cloudsave/AndroidCloudSavePlatform.h"

#include "engine/async/FrameLoop.h"
#include "engine/device/Device.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/CloudSaveLog.h"
#include "packages/cloudsave/OtherPeople.h"
#include "packages/core/keyvaluesave/DefaultSave.h"

namespace CloudSave
{

using Engine::Task;
using Answer = Engine::Completion<std::optional<SavedGame>>;

namespace
{

std::string GetFilename()
{
    return Engine::Device::Current().m_applicationIdentifier;
}

// The phone may never answer.
Task<std::optional<SavedGame>> Await(Answer answer)
{
    constexpr double LongestAnswer = 30;
    co_await Engine::Until([&answer] { return answer.IsComplete(); }, LongestAnswer);
    answer.SetResult(std::nullopt); // Unless there is one.
    co_return co_await answer.GetTask();
}

// Nothing is to be lost that only one of them has. Where both have something, this device keeps its own anyway, and the
// player can choose; the other one's may be nowhere else any more.
bool IsBetter(const CloudProfile& first, const CloudProfile& second)
{
    using enum SaveVersion::Order;
    if (!first.IsValid() || !second.IsValid())
        return first.IsValid();
    const SaveVersion firstVersion = first.ReadVersion();
    const SaveVersion secondVersion = second.ReadVersion();
    if (firstVersion.OrderTo(secondVersion) == Precedes)
        return false;
    if (secondVersion.OrderTo(firstVersion) == Precedes)
        return true;
    const VersionVector own = SaveVersion::Read(Core::DefaultSave::Instance()).KnownProgress();
    const bool hasFirst = own.Includes(firstVersion.m_progress);
    const bool hasSecond = own.Includes(secondVersion.m_progress);
    return hasFirst == hasSecond ? first.m_cloudIdentifier->CompareTo(*second.m_cloudIdentifier) > 0 : hasSecond;
}

std::string_view StatusOf(const std::optional<SavedGame>& answer)
{
    return answer ? "Success" : "Failure";
}

} // namespace

Task<std::optional<AndroidCloudSavePlatform::Opened>> AndroidCloudSavePlatform::Open()
{
    const Answer answer;
    const auto lost = std::make_shared<std::vector<CloudProfile>>();
    const std::string user = m_games.UserId();
    m_games.OpenSavedGame(
        GetFilename(),
        [this, lost](const SavedGame& original, const SavedGame& unmerged)
        {
            CloudProfile first = CloudProfile::FromBlob(original.m_data, m_factory);
            CloudProfile second = CloudProfile::FromBlob(unmerged.m_data, m_factory);
            const bool takesSecond = IsBetter(second, first);
            CloudSaveLog::Log(
                "CloudSaveManager.ResolveConflict:\noriginal: {0}\nunmerged: {1}\nChoosing {2}", first, second,
                takesSecond ? "unmerged" : "original");
            lost->push_back(std::move(takesSecond ? first : second));
            return takesSecond;
        },
        [this, answer, lost, user](std::optional<SavedGame> game)
        {
            const bool hasLeft = m_games.UserId() != user;
            for (const CloudProfile& profile : *lost)
                if (profile.IsValid() && hasLeft)
                    OtherPeople::KeepOrders(user, profile.m_profileSaveData);
                else if (profile.IsValid())
                    m_factory.AddOrders(profile.m_profileSaveData);
            if (hasLeft)
                game.reset();
            answer.SetResult(std::move(game));
        });
    const std::optional<SavedGame> game = co_await Await(answer);
    CloudSaveLog::Log("CloudSaveManager.OnSavedGameOpened status: {0}", StatusOf(game));
    if (!game)
        co_return std::nullopt;
    if (std::exchange(m_player, user) != user)
        m_playedBefore = game->m_playedSeconds;
    Opened opened = Read(user, *game);
    CloudSaveLog::Log(
        "CloudSaveManager.OnSavedGameOpenedInternal: Data read: \nAndroidSavedGame: {0}", opened.m_profile);
    for (CloudProfile& profile : *lost)
        if (profile.IsValid() && opened.m_profile.IsValid() &&
            profile.ReadVersion().OrderTo(opened.m_profile.ReadVersion()) == SaveVersion::Order::Concurrent)
            opened.m_other = std::move(profile);
    co_return opened;
}

AndroidCloudSavePlatform::Opened AndroidCloudSavePlatform::Read(std::string user, const SavedGame& game) const
{
    return {std::move(user), game, CloudProfile::FromBlob(game.m_data, m_factory)};
}

Task<std::optional<SavedGame>> AndroidCloudSavePlatform::Save(SavedGame game, const CloudProfile& profile) const
{
    CloudSaveLog::Log("AndroidCloudSavePlatform.SaveInternal: attempting to save: \n{0}", profile);
    game.m_description = m_factory.GetSaveDescription();
    game.m_data = profile.CreateSaveBlob();
    game.m_playedSeconds = m_playedBefore + std::int64_t(Engine::Clock::Current().RealtimeSinceStartup());
    game.m_coverImage = m_factory.GetAndroidSaveImage();
    const Answer answer;
    m_games.CommitSavedGame(
        GetFilename(), std::move(game),
        [answer](std::optional<SavedGame> saved) { answer.SetResult(std::move(saved)); });
    std::optional<SavedGame> saved = co_await Await(answer);
    CloudSaveLog::Log("AndroidCloudSavePlatform.SaveInternal status: {0}", StatusOf(saved));
    co_return saved;
}

Task<std::optional<AndroidCloudSavePlatform::Opened>> AndroidCloudSavePlatform::Pick() const
{
    CloudSaveLog::Log("CloudSaveManager.ShowUIInternal launching saved game UI");
    const Answer answer; // There is no limit to how long people look.
    const std::string user = m_games.UserId();
    m_games.ShowSavedGame(
        m_factory.GetAndroidPopupTitle(), GetFilename(),
        [answer](std::optional<SavedGame> game) { answer.SetResult(std::move(game)); });
    const std::optional<SavedGame> game = co_await answer.GetTask();
    if (!game)
        co_return std::nullopt;
    CloudSaveLog::Log("CloudSaveManager.ShowUIInternal loading from file: {0}", game->m_description);
    co_return Read(user, *game);
}

Task<bool> AndroidCloudSavePlatform::Delete() const
{
    CloudSaveLog::Log("AndroidCloudSavePlatform.DeleteAllSaves");
    const Engine::Completion<bool> answer;
    m_games.DeleteSavedGame(GetFilename(), [answer](bool isDeleted) { answer.SetResult(isDeleted); });
    return answer.GetTask();
}

} // namespace CloudSave
