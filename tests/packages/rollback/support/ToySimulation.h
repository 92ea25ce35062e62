#pragma once

#include "packages/rollback/IHandshakeHandler.h"
#include "packages/rollback/IRollbackSimulator.h"
#include "packages/rollback/RollbackHistory.h"

#include <functional>
#include <string>
#include <vector>

namespace Rollback
{

// A small game whose state depends on everything that a simulator is told, so that any difference shows in it for ever
// after.
class ToySimulation : public IRollbackSimulator, public IHandshakeHandler
{
public:
    explicit ToySimulation(const RollbackConfig& config)
        : m_substeps(config.m_substeps),
          m_inputs(config.m_maxPlayerSlots),
          m_positions(config.m_maxPlayerSlots)
    {
    }

    // What the local player does, and the host decides, in each new frame.
    std::function<void(Rollback::ByteWriter&)> m_localInput = [](Rollback::ByteWriter&) {};
    std::function<void(Rollback::ByteWriter&)> m_hostEvent = [](Rollback::ByteWriter&) {};

    // Something to see or hear now and then, told apart by its number.
    std::function<void(std::uint64_t)> m_onEffect = [](std::uint64_t) {};
    std::function<void()> m_onSynchronised = [] {};

    // What it waits for before it responds to a handshake.
    std::function<Engine::Task<>()> m_getReady = []() -> Engine::Task<> { co_return; };

    bool m_isOver = false;

    std::uint64_t Hash() const { return m_hash; }

    void LoadGameState(const RollbackDataBuffer& gameState) override;
    void LoadInputStates(std::span<const RollbackInput> inputs) override;
    void LoadHostEvent(const RollbackDataBuffer& hostEvent) override;
    void AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber) override;
    void InitialiseNewGameState(int gameMode) override;
    void OnSynchronised() override { m_onSynchronised(); }
    void SaveGameState(RollbackDataBuffer& gameState) override;
    void CheckGameState(const RollbackDataBuffer& gameState, Frame) override { LoadGameState(gameState); }
    bool IsOverForLocalPlayer() const override { return m_isOver; }
    void SaveLocalInputState(RollbackInput& input, int slot) override;
    void SaveHostEvent(RollbackDataBuffer& hostEvent) override;
    void PredictInputState(const RollbackInput& previous, RollbackInput& current) override;
    void ApplyHostEvent(RollbackHistory& history, RollbackFrame& frame) override;

    void PrepareHandshakeMessage(Rollback::ByteWriter& writer) override;
    Engine::Task<bool> ProcessHandshakeMessage(
        Rollback::ByteReader& reader, Rollback::ByteWriter& responseWriter, Engine::CancellationToken token) override;
    bool IsSound(const PlayerData& player) const override { return player.m_level >= 0; }
    std::optional<PlayerData> ProcessHandshakeResponseMessage(Rollback::ByteReader& reader) override;

private:
    void Mix(std::uint64_t value);
    void Mix(std::span<const std::uint8_t> bytes);

    Substeps m_substeps;
    std::vector<std::vector<std::uint8_t>> m_inputs;
    std::vector<std::uint8_t> m_loadedHostEvent;

    std::uint64_t m_hash = 0;

protected:
    std::vector<std::int32_t> m_positions;
};

} // namespace Rollback
