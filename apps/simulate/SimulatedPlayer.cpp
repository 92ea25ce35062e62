#include "apps/simulate/SimulatedPlayer.h"

#include "game/bots/BotController.h"
#include "game/online/RealtimeManager.h"
#include "game/online/ToyRoomController.h"

using namespace Game;

SimulatedPlayer::SimulatedPlayer(
    World& world, std::int64_t userId, std::string alias, int index, std::uint64_t seed,
    const std::optional<Skill>& skill, std::filesystem::path dataFolder, StateHashes::Listener hashes)
    : m_game(
          {.m_userId = PlayerId(userId),
           .m_alias = std::move(alias),
           .m_clock = world.Clock(),
           .m_dataFolder = std::move(dataFolder),
           .m_randomSeed = seed},
          world.Connect(index)),
      m_player(m_game.Simulation(), *m_game.Application().Do([] { return BotController::Instance(); })),
      m_hashes(*m_game.Application().Do([] { return RealtimeManager::Instance(); }), std::move(hashes))
{
    if (skill)
        m_aimingPlayer.emplace(m_game.Simulation(), *skill, seed);
    m_game.Start();
    m_game.Application().Do(
        [this]
        {
            m_game.Simulation().Session()->StartRecordingSession(m_hashes);
            ToyRoomController::Instance().OnLoadMenu().Add([this](bool) { m_isOut = true; });
        });
}

void SimulatedPlayer::Leave()
{
    m_game.Application().Do([] { ToyRoomController::Instance().SilentDisconnect(); });
    m_isOut = true;
}

void SimulatedPlayer::NextFrame()
{
    m_game.Application().Do([this] { m_aimingPlayer ? m_aimingPlayer->Update() : m_player.Update(); });
    m_game.Application().Step();
}
