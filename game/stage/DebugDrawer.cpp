#include "game/stage/DebugDrawer.h"

#include "engine/maths/Quaternion.h"

namespace Game
{

using namespace Engine;

namespace
{
const RegisteredType<DebugDrawer> s_type;

// A box between two ends. Its sides are given as half their length.
void AddBox(
    Models::ModelBuilder& builder, const Vector3& from, const Vector3& to, const Vector3& side, const Vector3& up,
    const Colour& colour)
{
    const auto ringAround = [&](const Vector3& end)
    {
        return Models::Ring{
            .m_points = {end - side - up, end - side + up, end + side + up, end + side - up}, .m_paint = {colour, 0}};
    };
    builder.AddSolid(std::array{ringAround(from), ringAround(to)});
}
} // namespace

void DebugDrawer::OnWake()
{
    m_mesh = &MakeMesh();
    Show("Drawn", *m_mesh, MakeMaterial("Stage/Toy")).m_castsShadows = false;
}

void DebugDrawer::DrawLine(const Vector3& from, const Vector3& to, const Colour& colour)
{
    constexpr float HalfWidth = 0.08F;
    if (from == to)
        return;
    const Quaternion turn = LookRotation(to - from);
    AddBox(m_drawn, from, to, turn * Vector3{HalfWidth, 0, 0}, turn * Vector3{0, HalfWidth, 0}, colour);
}

void DebugDrawer::DrawCube(const Vector3& position, const Vector3& size, const Colour& colour)
{
    const Vector3 half = size * 0.5F;
    const Vector3 forward{0, 0, half.z};
    AddBox(m_drawn, position - forward, position + forward, {half.x, 0, 0}, {0, half.y, 0}, colour);
}

void DebugDrawer::OnLateUpdate()
{
    m_mesh->Clear();
    m_drawn.AddTo(*m_mesh);
    m_mesh->MarkChanged();
    m_drawn = {};
}

} // namespace Game
