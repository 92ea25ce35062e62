#include "game/followers/LevelLoaderHandler.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/time/Clock.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"
#include "game/player/NUFManager.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using LogID::SIMULATION;

namespace
{

constexpr std::string_view INTERSTITIAL_PLACEMENT_ID = "Match_complete";

// Empty for a level that can be played.
std::string FindFault(const MatchContent& content, const LevelOverrideData& level)
{
    if (content.FindLevel(level.m_level, level.m_node))
        return {};
    const auto nodes = std::ranges::count(content.m_levels, level.m_level, &Level::m_id);
    if (nodes == 0)
        return Engine::Format("Provided Level: '{0}' does not have a LevelGroup set", level.m_level);
    return Engine::Format(
        "Provided node of '{0}' is greater than '{1}' max node of '{2}'", level.m_node, level.m_level, nodes);
}

} // namespace

void LevelLoaderHandler::Tick()
{
    const GameState& state = m_simulation.State();
    if (std::exchange(m_cachedPhase, state.m_phase) != state.m_phase && state.m_phase == GamePhase::Toy &&
        state.m_players.IsPlayerCurrentlyPlaying(m_simulation.GetMatch().LocalPlayerId()))
    {
        ++m_match->m_roundsPlayed;
        Log::Info(SIMULATION, "Playing round");
    }
}

void LevelLoaderHandler::OnLevelChanged(bool)
{
    OnLevelChangedAsync().Forget();
}

void LevelLoaderHandler::OnGameClosed()
{
    m_match = std::make_shared<MatchVisit>();
    UnloadScenes().Forget();
}

Engine::Task<> LevelLoaderHandler::OnLevelChangedAsync()
{
    if (std::exchange(m_match->m_joinsPublicRoomNextRound, false) && m_realtime.Layer().GetRoom().PlayerCount() == 1)
    {
        Log::Info(SIMULATION, "Switching to public room");
        co_await m_services.m_stage.ShowLoadingScreen(true);
        co_await m_room.LeaveAndJoinRandomPublicRoom(GameMode::Endless);
        co_return;
    }
    const std::shared_ptr<MatchVisit> match = m_match;
    const GameState& state = m_simulation.State();
    const LevelOverrideData level{state.m_currentEnvironmentName, state.m_currentLevelName, state.m_currentNode};
    const bool plays = !m_simulation.IsWatching();
    const bool playIVI =
        plays && state.InterstitialOffCooldown() && match->m_roundsPlayed > 0 && NUFManager::GetNUFCompleted();
    co_await LoadLevel(level, plays, playIVI);
    if (match == m_match) // Otherwise it covers the way to the next one, or the menu hides it.
        co_await m_services.m_stage.HideLoadingScreen();
}

// ---- Loading ------------------------------------------------------------------------------------------------------

Engine::Task<>
LevelLoaderHandler::LoadLevel(LevelOverrideData level, bool readyPlayer, bool playIVI, Engine::CancellationToken token)
{
    const std::shared_ptr<MatchVisit> match = m_match;
    if (!match->m_season)
        match->m_season = m_services.m_seasons.CurrentSeason();
    co_await BecomeIdle();
    if (token.IsCancelled() || match != m_match)
        co_return;
    Log::Info(SIMULATION, "Loading level: {0} {1}: {2}", level.m_environment, level.m_level, level.m_node);
    m_currentState = States::Loading;
    const double start = Engine::Clock::Current().RealtimeSinceStartup();
    m_services.m_interstitials.Cache(INTERSTITIAL_PLACEMENT_ID);
    std::string fault = FindFault(m_simulation.GetMatch().Content(), level);
    try
    {
        co_await m_services.m_stage.ShowLoadingScreen(NUFManager::GetCurrentPart() == NUFManager::FIRST_GAME);
        if (fault.empty())
            co_await LoadScenes(level, *match->m_season);
    }
    catch (const std::exception& error)
    {
        fault = error.what();
    }
    if (!fault.empty())
    {
        Fail(std::move(fault));
        co_return;
    }
    Log::Info(SIMULATION, "Loaded: Env: {0}\tLevel: {1}\tNode: {2}", level.m_environment, level.m_level, level.m_node);

    if (playIVI && match == m_match)
        co_await PlayInterstitial();
    if (readyPlayer && match == m_match)
        m_simulation.QueueAction({.m_type = PlayerInput::InputType::Ready});
    const std::function<bool()> isOnline = [this, match]
    { return match != m_match || m_simulation.IsWatching() || m_realtime.Layer().IsConnected(); };
    if (!isOnline())
        co_await Engine::Until(isOnline);
    m_currentState = States::Idle;
    const double milliseconds = 1000 * (Engine::Clock::Current().RealtimeSinceStartup() - start);
    if (!m_simulation.IsWatching())
        m_services.m_reports.LevelLoaded(m_simulation.State(), level.m_level, milliseconds);
}

Engine::Task<> LevelLoaderHandler::BecomeIdle()
{
    while (m_currentState != States::Idle)
        co_await Engine::NextFrame();
}

Engine::Task<> LevelLoaderHandler::LoadScenes(LevelOverrideData level, SeasonConfig::Season season)
{
    co_await ReplaceScene(&m_loaded.m_environment, level.m_environment);
    if (m_loaded.m_level != level.m_level)
        m_loaded.m_node = -1;
    co_await ReplaceScene(&m_loaded.m_level, level.m_level);
    m_loaded.m_node = level.m_node;
    m_services.m_stage.ShowNode(m_loaded, season);
}

Engine::Task<> LevelLoaderHandler::ReplaceScene(std::string* loaded, std::string scene)
{
    if (*loaded == scene)
        co_return;
    const std::string former = std::exchange(*loaded, "");
    if (!former.empty())
        co_await m_services.m_stage.UnloadScene(former);
    if (!scene.empty())
        co_await m_services.m_stage.LoadScene(scene);
    *loaded = scene;
}

Engine::Task<> LevelLoaderHandler::UnloadScenes()
{
    co_await BecomeIdle();
    if (m_match->m_season) // The next match's level takes their place.
        co_return;
    m_currentState = States::Loading;
    co_await ReplaceScene(&m_loaded.m_environment, "");
    co_await ReplaceScene(&m_loaded.m_level, "");
    m_loaded.m_node = -1;
    m_currentState = States::Idle;
}

Engine::Task<> LevelLoaderHandler::PlayInterstitial()
{
    constexpr float Pause = 1; // After it has closed.

    m_currentState = States::ShowingInterstitial;
    Log::Info(LogID::CORE, "Playing interstitial...");
    co_await m_services.m_interstitials.Play("ContinuePlay", INTERSTITIAL_PLACEMENT_ID);
    Log::Info(LogID::CORE, "Finished interstitial...");
    m_currentState = States::Loading;
    co_await Engine::Delay(Pause);
}

void LevelLoaderHandler::Fail(std::string message)
{
    m_currentState = States::Idle;
    Log::Exception(LogID::GAME, message);
    Engine::CrashReporter::Current().Exception(std::make_exception_ptr(std::runtime_error(message)));
    m_room.DisconnectWithErrorCode(Realtime::ErrorCode::Exception, std::move(message)).Forget();
}

} // namespace Game
