#include "game/stage/GoalFlag.h"

#include "engine/time/Clock.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<GoalFlag> s_flag;

constexpr float ChangeTime = 0.5F;
constexpr Engine::PropertyName Width = "_Width";

} // namespace

void GoalFlag::AddCloth(Engine::Mesh& mesh)
{
    constexpr int Pieces = 10;
    constexpr Engine::Vector2 Size{2.3F, 1.4F};
    const auto vertex = [&](int piece, float up) -> Engine::Vertex
    {
        const float along = float(piece) / Pieces;
        return {.m_position = {along * Size.x, up * Size.y, 0}, .m_uv = {along, up}};
    };
    for (int i = 0; i < Pieces; ++i)
        mesh.AddQuad({vertex(i, 0), vertex(i, 1), vertex(i + 1, 1), vertex(i + 1, 0)});
}

void GoalFlag::UpdateFlag(Engine::Material* design, bool playAnim)
{
    if (!design || m_design.Get() == design)
        return;
    m_design = design;
    if (playAnim)
        m_animationTime = ChangeTime;
    else
        Show(*design);
}

void GoalFlag::Show(Engine::Material& design)
{
    GetComponent<Engine::MeshRenderer>()->SetMaterial(&design);
}

void GoalFlag::OnUpdate()
{
    if (m_animationTime <= 0)
        return;
    const bool wasFurling = m_animationTime > ChangeTime / 2;
    m_animationTime = std::max(m_animationTime - Engine::Clock::Current().DeltaTime(), 0.0F);
    if (wasFurling && m_animationTime <= ChangeTime / 2 && m_design)
        Show(*m_design);
    const float width = std::abs(m_animationTime / ChangeTime * 2 - 1);
    GetComponent<Engine::MeshRenderer>()->OwnMaterial().Set(Width, width);
}

} // namespace Game
