#include "packages/cloudsave/AndroidCloudSavePlatform.h"

#include "engine/device/Device.h"
#include "engine/time/Clock.h"
#include "packages/cloudsave/LogID.h"
#include "packages/core/logging/Log.h"

namespace CloudSave
{

using Core::Log;
using Engine::Task;
using Answer = Engine::Completion<std::optional<SavedGame>>;

namespace
{

std::string GetFilename()
{
    return Engine::Device::Current().m_applicationIdentifier;
}

} // namespace

Task<std::optional<AndroidCloudSavePlatform::Opened>> AndroidCloudSavePlatform::Open()
{
    const Answer answer;
    m_games.OpenSavedGame(
        GetFilename(),
        [this](const SavedGame& original, const SavedGame& unmerged) { return IsUnmergedBetter(original, unmerged); },
        [answer](std::optional<SavedGame> game) { answer.SetResult(std::move(game)); });
    const std::optional<SavedGame> game = co_await answer.GetTask();
    Log::Info(LogID::CLOUD_SAVE, "Opened the saved game: {0} bytes", game ? int(game->m_data.size()) : -1);
    if (!game)
        co_return std::nullopt;
    if (!std::exchange(m_hasOpened, true))
        m_playedBefore = game->m_playedSeconds;
    co_return Read(*game);
}

AndroidCloudSavePlatform::Opened AndroidCloudSavePlatform::Read(const SavedGame& game) const
{
    return {game, game.m_data.empty() ? CloudProfile() : CloudProfile::FromBlob(game.m_data, m_factory)};
}

Task<bool> AndroidCloudSavePlatform::Save(const SavedGame& opened, const CloudProfile& profile) const
{
    SavedGame game = opened;
    game.m_description = m_factory.GetSaveDescription();
    game.m_data = profile.CreateSaveBlob();
    game.m_playedSeconds = m_playedBefore + std::int64_t(Engine::Clock::Current().RealtimeSinceStartup());
    game.m_coverImage = m_factory.GetAndroidSaveImage();
    Log::Info(LogID::CLOUD_SAVE, "Saving {0} bytes", game.m_data.size());
    const Answer answer;
    m_games.CommitSavedGame(
        GetFilename(), std::move(game),
        [answer](std::optional<SavedGame> saved) { answer.SetResult(std::move(saved)); });
    const bool isSaved = (co_await answer.GetTask()).has_value();
    Log::Info(LogID::CLOUD_SAVE, "Saved: {0}", isSaved);
    co_return isSaved;
}

Task<std::optional<AndroidCloudSavePlatform::Opened>> AndroidCloudSavePlatform::Pick() const
{
    const Answer answer;
    m_games.ShowSavedGame(
        m_factory.GetAndroidPopupTitle(), GetFilename(),
        [answer](std::optional<SavedGame> game) { answer.SetResult(std::move(game)); });
    const std::optional<SavedGame> game = co_await answer.GetTask();
    co_return game ? std::optional(Read(*game)) : std::nullopt;
}

Task<bool> AndroidCloudSavePlatform::Delete() const
{
    const Engine::Completion<bool> answer;
    m_games.DeleteSavedGame(GetFilename(), [answer](bool isDeleted) { answer.SetResult(isDeleted); });
    return answer.GetTask();
}

bool AndroidCloudSavePlatform::IsUnmergedBetter(const SavedGame& original, const SavedGame& unmerged) const
{
    const CloudProfile first = CloudProfile::FromBlob(original.m_data, m_factory);
    const CloudProfile second = CloudProfile::FromBlob(unmerged.m_data, m_factory);
    return second.IsValid() && (!first.IsValid() || first.m_cloudIdentifier->CompareTo(*second.m_cloudIdentifier) < 0);
}

} // namespace CloudSave
