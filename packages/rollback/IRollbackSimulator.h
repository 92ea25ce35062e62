#pragma once

#include "packages/rollback/Frame.h"

#include <span>

namespace Rollback
{

class RollbackDataBuffer;
class RollbackHistory;
struct RollbackFrame;
struct RollbackInput;

// What it takes to play frames whose inputs are known. The same state, inputs and frames have to give the same result
// on every machine.
class IBasicSimulator
{
public:
    virtual ~IBasicSimulator() = default;

    // Replaces the whole state.
    virtual void LoadGameState(const RollbackDataBuffer& gameState) = 0;

    // Once a frame, before its sub-steps: what all slots do in it.
    virtual void LoadInputStates(std::span<const RollbackInput> inputs) = 0;
    virtual void LoadHostEvent(const RollbackDataBuffer& hostEvent) = 0;

    // One sub-step. The frame says who is in which slot, and who has just joined or left.
    virtual void AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber) = 0;
};

// The game, as a session drives it. Buffers have a fixed capacity; what is not written stays empty.
class IRollbackSimulator : public IBasicSimulator
{
public:
    virtual void InitialiseNewGameState(int gameMode) = 0;
    virtual void OnSynchronised() = 0;

    // The complete state. Called for every new frame, and again for later frames after a correction.
    virtual void SaveGameState(RollbackDataBuffer& gameState) = 0;

    // What the local player does in the new frame, and on the host what it decides for everybody.
    virtual void SaveLocalInputState(RollbackInput& input, int slot) = 0;
    virtual void SaveHostEvent(RollbackDataBuffer& hostEvent) = 0;

    // Guesses a missing input by the one before it. No input is followed by none.
    virtual void PredictInputState(const RollbackInput& previous, RollbackInput& current) = 0;

    // Once a frame, after LoadHostEvent. May move players in the slot tables of this and all later frames.
    virtual void ApplyHostEvent(RollbackHistory& history, RollbackFrame& frame) = 0;
};

} // namespace Rollback
