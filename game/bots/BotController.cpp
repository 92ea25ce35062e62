#include "game/bots/BotController.h"

#include "engine/scenes/AssetSource.h"
#include "game/data/BalancingManager.h"
#include "game/match/Match.h"
#include "game/utils/LogID.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::BOTS;

namespace
{

struct StartFrames
{
    Frame m_frame;
    SubFrame m_subFrame;
};

StartFrames GetStartFrames(const Match& match, const BotBalancingSettings& settings)
{
    const GameState& state = match.State();
    StartFrames start{match.Time().ToFrames(state.m_toyStartSubFrame), state.m_toyStartSubFrame};
    const auto delay = [&](double seconds)
    {
        start.m_frame += match.Time().SecondsToFrameNumber(seconds);
        start.m_subFrame += match.Time().SecondsToSubFrameNumber(seconds);
    };
    if (state.InterstitialOffCooldown())
        delay(match.Content().m_misc.m_interstitialLoadingDelay);
    if (state.m_mode == GameMode::NUF)
        delay(settings.m_botDelayNUF);
    delay(settings.m_botDelayStartOfRound);
    return start;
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
        Log::Error(BOTS, "Could not load bots -- {0}", error);
        co_return false;
    }
    SetRecordings(recordings, balancing.GetSettings<BotBalancingSettings>());
    co_return true;
}

void BotController::SetRecordings(
    std::shared_ptr<const Engine::AssetSource> recordings, const BotBalancingSettings& settings)
{
    Log::Info(BOTS, "Bot Delay: {0}", settings.m_botDelayStartOfRound);
    m_recordings = std::move(recordings);
    m_settings = settings;
    m_bots.clear();
}

PlayerInput BotController::GetBotInputAtFrame(const Match& match, int slot, Frame frame)
{
    const Level& level = match.CurrentLevel();
    if (m_bots.empty() || level.m_node != m_node || level.m_id != m_level)
        LoadBots(level, match.MaxPlayerSlots());
    const std::optional<BotReplay>& bot = m_bots[std::size_t(slot)];
    if (!bot)
        return {};

    const GameState& state = match.State();
    const StartFrames start = GetStartFrames(match, m_settings);
    const float multiplier =
        state.m_mode == GameMode::NUF ? m_settings.m_botTimeMultiplierNUF : m_settings.m_botTimeMultiplier;
    const std::uint32_t seed = state.m_players.Bots()[std::size_t(slot)].m_playerRandomSeed;
    PlayerInput input = bot->GetInputAtFrame(frame - start.m_frame, multiplier, seed);
    if (input.m_subFrame > SubFrame(0))
        input.m_subFrame += start.m_subFrame;
    return input;
}

// At once: bots that come late would be others than on the peers.
void BotController::LoadBots(const Level& level, int slots)
{
    m_level = level.m_id;
    m_node = level.m_node;
    m_bots.clear();
    for (int slot = 0; slot < slots; ++slot)
        m_bots.push_back(LoadBot(level, slot));
}

std::optional<BotReplay> BotController::LoadBot(const Level& level, int slot) const
{
    const std::optional<std::string> file =
        m_recordings->Read(BotRecording::GetFileName(level.m_id, level.m_node, slot));
    if (file)
        return BotReplay(BotRecording::Read(*file));
    Log::Warning(BOTS, "Could not load bot [{0} | {1}| {2}]", level.m_id, level.m_node, slot + 1);
    return std::nullopt;
}

} // namespace Game
