#pragma once

#include "packages/rollback/Frame.h"

#include <span>

namespace Rollback
{

class RollbackDataBuffer;
class RollbackHistory;
struct RollbackFrame;
struct RollbackInput;

// Simulates frames whose inputs are given, which is all that a replay needs. It has to be deterministic: the same state
// and inputs give the same result on every machine, to the last bit.
class IBasicSimulator
{
public:
    virtual ~IBasicSimulator() = default;

    // Replaces the whole state.
    virtual void LoadGameState(const RollbackDataBuffer& gameState) = 0;

    // Once a frame, before its sub-steps: the inputs of all slots.
    virtual void LoadInputStates(std::span<const RollbackInput> inputs) = 0;
    virtual void LoadHostEvent(const RollbackDataBuffer& hostEvent) = 0;

    // One sub-step. The frame says who is in which slot, and who has just joined or left.
    virtual void AdvanceFrame(const RollbackFrame& frame, SubFrame substepFrameNumber) = 0;
};

// The game, as a rollback session drives it. The buffers that it writes to have a fixed capacity.
class IRollbackSimulator : public IBasicSimulator
{
public:
    virtual void InitialiseNewGameState(int gameMode) = 0;
    virtual void OnSynchronised() = 0;

    // Writes the complete state. Called for each new frame, and for each one that is simulated again after a rollback.
    virtual void SaveGameState(RollbackDataBuffer& gameState) = 0;

    // Raises an exception unless a game can be in this state at the start of the frame. For states that other peers
    // wrote, since LoadGameState checks nothing.
    virtual void CheckGameState(const RollbackDataBuffer& gameState, Frame frame) = 0;

    // Whoever finds the present game in a room without players begins another one.
    virtual bool IsOverForLocalPlayer() const { return false; }

    // Write the local player's input for the new frame, and on the host its decision for everybody, if there is one.
    virtual void SaveLocalInputState(RollbackInput& input, int slot) = 0;
    virtual void SaveHostEvent(RollbackDataBuffer& hostEvent) = 0;

    // Predicts a missing input from the player's previous one. Where that is empty, so is the prediction.
    virtual void PredictInputState(const RollbackInput& previous, RollbackInput& current) = 0;

    // Once a frame, after LoadHostEvent. May move players in the slot tables of this and all later frames.
    virtual void ApplyHostEvent(RollbackHistory& history, RollbackFrame& frame) = 0;
};

} // namespace Rollback
