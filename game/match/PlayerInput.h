#pragma once

#include "engine/physics/PhysicsWorld.h"
#include "game/utils/Enumerations.h"
#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"

namespace Game
{

using Rollback::ByteReader;
using Rollback::ByteWriter;
using Rollback::Frame;
using Rollback::SubFrame;

// All that a player does in one frame, and the only thing that they add to the match. Peers and recordings hold it as
// bytes, which begin with the type and go on with the fields of that type alone.
struct PlayerInput
{
    enum class InputType : std::uint8_t
    {
        Idle = 0,
        Hit = 1,
        Correction = 2, // The owner's word on where the ball is.
        Ready = 3,
        Goal = 4,
        Drowned = 5,
        BoostChanged = 6,
        BoostsGiven = 7 // The player got them outside the match.
    };
    friend constexpr auto EnumNames(InputType)
    {
        return Engine::NamesBetween<InputType::Idle, InputType::BoostsGiven>();
    }

    // With all of the ball's place and motion. Callers set what else the type has.
    static PlayerInput Of(InputType type, SubFrame subFrame, const Engine::BallBody& ball);

    // What a peer sent. No bytes, and bytes that make no sound input, are Idle.
    static PlayerInput Decode(std::span<const std::uint8_t> bytes);

    void SaveInputState(ByteWriter& writer) const;
    void LoadInputState(ByteReader& reader); // Fields that the type doesn't have stay as they are.

    InputType m_type = InputType::Idle;
    SubFrame m_subFrame = {}; // When the player did it.
    float m_drag = 0;
    Engine::Vector3 m_position = {};
    Engine::Quaternion m_rotation = {};
    Engine::Vector3 m_velocity = {}; // Of a hit: what the ball gets.
    Engine::Vector3 m_angularVelocity = {};
    BoostType m_boostType = BoostType::None;
    static constexpr std::int32_t MaxBoosts = 1'000'000; // Of a type.
    BoostCounts m_boosts = {};                           // Given ones.

    // Hits, goals and falls into water happen at their sub-frame.
    bool HasMoment() const
    {
        return m_type == InputType::Hit || m_type == InputType::Goal || m_type == InputType::Drowned;
    }
    bool TellsPlace() const { return HasMoment() || m_type == InputType::Correction; }

private:
    bool IsSound() const;
};

} // namespace Game
