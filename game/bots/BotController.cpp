#include "game/bots/BotController.h"

#include "engine/scenes/AssetSource.h"
#include "game/data/BalancingManager.h"
#include "game/match/Match.h"
#include "game/utils/LogID.h"
#include "game/utils/MatchRandom.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::BOTS;

namespace
{

Frame GetStartFrame(const Match& match, const BotBalancingSettings& settings)
{
    const bool isNewPlayers = match.State().m_mode == GameMode::NUF;
    return match.Time().ToFrames(match.State().m_toyStartSubFrame) +
           match.Time().SecondsToFrameNumber(settings.m_botDelayStartOfRound) +
           match.Time().SecondsToFrameNumber(isNewPlayers ? settings.m_botDelayNUF : 0);
}

// Good in most matches and weak in a few, so that beginners win at times, and good players don't always. One or two of
// the bots are worse than the others in each: somebody has to be last.
BotReplay::Pace GetPace(const Match& match, const PlayerState& bot, const BotBalancingSettings& settings)
{
    constexpr float Slowness = 1.6F; // Of the worst bot.
    constexpr float Carelessness = 0.8F;

    const GameState& state = match.State();
    const Frame start = GetStartFrame(match, settings);
    if (state.m_mode == GameMode::NUF)
        return {start, settings.m_botTimeMultiplierNUF, bot.m_playerRandomSeed, 1, state.m_nufPart == 0};
    const auto draw = [&state](std::uint32_t number) // From 0 to 1.
    {
        constexpr std::uint32_t Steps = 1000;
        return float(MatchRandom::Spread(state.m_botNameShuffleSeed + number).Below(Steps)) / float(Steps);
    };
    const float drawn = draw(1 + std::uint32_t(bot.m_slotIndex));
    const float worse = drawn * drawn * drawn;
    const float weak = draw(0) * draw(0);
    const float slowness = 5 * (settings.m_botTimeMultiplier - 1) * weak * weak + Slowness * worse;
    return {start, 1 + slowness, bot.m_playerRandomSeed, std::min(weak + Carelessness * worse, 1.0F)};
}

} // namespace

Engine::Task<bool> BotController::Initialise(BalancingManager& balancing, RIROAssetBundleManager&)
{
    const std::string bundle = "bots";
    m_preloadScope.AddAssetBundle(bundle);
    const Engine::Task<> load = m_preloadScope.LoadAssetBundles();
    co_await load;

    std::string error;
    const Engine::AssetBundle::Pointer recordings =
        AssetBundles::AssetBundleManager::Instance()->GetLoadedAssetBundle(bundle, error);
    if (!recordings)
    {
        Log::Exception(BOTS, Engine::Format("Could not load bot -- no BotData exists: {0}", error));
        co_return false;
    }
    m_recordingsCrc = recordings->Crc();
    SetRecordings(recordings, balancing.GetSettings<BotBalancingSettings>());
    co_return true;
}

void BotController::SetRecordings(
    std::shared_ptr<const Engine::AssetSource> recordings, const BotBalancingSettings& settings)
{
    Log::Info(BOTS, "Bot Delay: {0}", settings.m_botDelayStartOfRound);
    m_recordings = std::move(recordings);
    m_settings = settings;
    m_level.clear(); // They are read anew.
}

PlayerInput BotController::GetBotInputAtFrame(const Match& match, int slot, Frame frame)
{
    const Ball& ball = match.Balls()[std::size_t(slot)];
    if (ball.m_entry != PlayerInput::InputType::Idle)
        return PlayerInput::Of(ball.m_entry, ball.m_entrySubFrame, ball.Body());
    const PlayerState* player = match.State().m_players.TryGetPlayerState(ball.m_orvaneId);
    if (!player || ball.m_restsSince.IsNone())
        return {};

    const Level& level = match.CurrentLevel();
    if (level.m_node != m_node || level.m_id != m_level)
        LoadRecordings(level);
    return m_replay.GetInputAtFrame(ball, frame, GetPace(match, *player, m_settings));
}

// At once: bots that come late would be others than on the peers.
void BotController::LoadRecordings(const Level& level)
{
    m_level = level.m_id;
    m_node = level.m_node;
    m_replay = {};
    for (int slot = 0; slot < Level::StartCount; ++slot)
    {
        int take = 0;
        while (const std::optional<std::string> file =
                   m_recordings->Read(BotRecording::GetFilePath(level.m_id, level.m_node, slot, take)))
        {
            m_replay.Add(BotRecording::Read(*file));
            ++take;
        }
        if (take == 0)
            Log::Warning(BOTS, "Could not load bot [{0} | {1}| {2}]", level.m_id, level.m_node, slot + 1);
    }
}

} // namespace Game
