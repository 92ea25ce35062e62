#pragma once

#include "game/bots/BotReplay.h"
#include "game/data/GameModeSettings.h"
#include "game/match/MatchContent.h"
#include "packages/assetbundles/AssetBundlePreloadScope.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

namespace Engine
{
class AssetSource;
} // namespace Engine

namespace Game
{

class BalancingManager;
class RIROAssetBundleManager;

// Lets bots play what people once played, from the recordings in the bundle "bots". When and what follows from the
// match alone: every peer sees the same bots, whenever it joined and however often it simulates a frame.
class BotController : public Core::Singleton<BotController>,
                      public Core::ISingletonInitialiser<BalancingManager, RIROAssetBundleManager>,
                      public IBotInputs
{
public:
    // False without the bundle: this device would simulate another match than its peers.
    Engine::Task<bool> Initialise(BalancingManager& balancing, RIROAssetBundleManager& bundles) override;

    // Of the bundle: peers with equal ones have the same bots.
    std::uint32_t RecordingsCrc() const { return m_recordingsCrc; }

    // The ".bot" files to play.
    void SetRecordings(std::shared_ptr<const Engine::AssetSource> recordings, const BotBalancingSettings& settings);

    // What a bot would do with the ball of that slot, whoever plays it.
    PlayerInput GetBotInputAtFrame(const Match& match, int slot, Frame frame) override;

private:
    void LoadRecordings(const Level& level);

    AssetBundles::AssetBundlePreloadScope m_preloadScope{"Bots"};
    std::shared_ptr<const Engine::AssetSource> m_recordings;
    std::uint32_t m_recordingsCrc = 0;
    BotBalancingSettings m_settings;

    // Of the node that was played last.
    std::string m_level;
    int m_node = -1;
    BotReplay m_replay;
};

} // namespace Game
