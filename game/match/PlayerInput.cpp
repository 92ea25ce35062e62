#include "game/match/PlayerInput.h"

namespace Game
{

namespace
{

using InputType = PlayerInput::InputType;

// Calls with the fields of an input's type, in the order of the bytes.
template<class Input, class Function>
void ForEachField(Input& input, const Function& function)
{
    switch (input.m_type)
    {
    case InputType::Hit:
        function(input.m_subFrame);
        function(input.m_velocity);
        function(input.m_position);
        function(input.m_rotation);
        function(input.m_drag);
        break;
    case InputType::Correction:
        function(input.m_position);
        function(input.m_rotation);
        function(input.m_velocity);
        function(input.m_angularVelocity);
        function(input.m_drag);
        break;
    case InputType::Goal:
    case InputType::Drowned:
        function(input.m_subFrame);
        function(input.m_position);
        break;
    case InputType::BoostChanged:
        function(input.m_subFrame);
        function(input.m_boostType);
        break;
    case InputType::BoostsGiven:
        for (auto& count : input.m_boosts.m_values)
            function(count);
        break;
    case InputType::Idle:
    case InputType::Ready:
        break;
    }
}

// Numbers far beyond these would grow past all bounds in the simulation.
constexpr float MaxNumber = 1e6F;
constexpr SubFrame MaxSubFrame(1 << 30);

bool IsSoundNumber(float value)
{
    return std::abs(value) <= MaxNumber;
}
bool IsSoundField(const Engine::Vector3& v)
{
    return IsSoundNumber(v.x) && IsSoundNumber(v.y) && IsSoundNumber(v.z);
}
bool IsSoundField(const Engine::Quaternion& q)
{
    return IsSoundNumber(q.x) && IsSoundNumber(q.y) && IsSoundNumber(q.z) && IsSoundNumber(q.w);
}
bool IsSoundField(float drag)
{
    return drag >= 0 && drag <= MaxNumber; // A negative one would make the ball ever faster.
}
bool IsSoundField(SubFrame subFrame)
{
    return !subFrame.IsNone() && subFrame <= MaxSubFrame;
}
bool IsSoundField(std::int32_t givenBoosts)
{
    return givenBoosts >= 0 && givenBoosts <= PlayerInput::MaxBoosts;
}
bool IsSoundField(BoostType type)
{
    return type >= BoostType::None && type < BoostType::MAX;
}

} // namespace

PlayerInput PlayerInput::Of(InputType type, SubFrame subFrame, const Engine::BallBody& ball)
{
    PlayerInput input;
    input.m_type = type;
    input.m_subFrame = subFrame;
    input.m_drag = ball.m_damping;
    input.m_position = ball.m_position;
    input.m_rotation = ball.m_rotation;
    input.m_velocity = ball.m_velocity;
    input.m_angularVelocity = ball.m_angularVelocity;
    return input;
}

PlayerInput PlayerInput::Decode(std::span<const std::uint8_t> bytes)
{
    if (bytes.empty())
        return {};
    try
    {
        ByteReader reader(bytes);
        PlayerInput input;
        input.LoadInputState(reader);
        return input.IsSound() ? input : PlayerInput();
    }
    catch (const std::overflow_error&)
    {
        return {};
    }
}

void PlayerInput::SaveInputState(ByteWriter& writer) const
{
    writer.Write(m_type);
    ForEachField(*this, [&writer](const auto& field) { writer.Write(field); });
}

void PlayerInput::LoadInputState(ByteReader& reader)
{
    m_type = reader.Read<InputType>();
    ForEachField(*this, [&reader]<class T>(T& field) { field = reader.Read<T>(); });
}

bool PlayerInput::IsSound() const
{
    bool isSound = Engine::HasName(m_type);
    ForEachField(*this, [&isSound](const auto& field) { isSound &= IsSoundField(field); });
    return isSound;
}

} // namespace Game
