#include "game/stage/GoalFlag.h"

#include "engine/time/Clock.h"
#include "game/online/RIROPlayer.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<GoalFlag> s_flag;

constexpr float ChangeTime = 0.5F;
constexpr Engine::PropertyName Width = "_Width";
constexpr Engine::PropertyName OverlayImage = "_overlayImage";
constexpr Engine::PropertyName HasOverlay = "_HasOverlay";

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

void GoalFlag::UpdateFlag(const RIROPlayer& player, bool playAnim)
{
    Engine::Material* design = player.m_flagMaterial.m_resource.Get();
    Engine::Texture* picture = player.m_flagTexture.m_resource.Get();
    if (!design || (m_design.Get() == design && m_picture.Get() == picture))
        return;
    m_design = design;
    m_picture = picture;
    if (playAnim)
        m_animationTime = ChangeTime;
    else
        Show();
}

void GoalFlag::Show()
{
    auto& renderer = *GetComponent<Engine::MeshRenderer>();
    renderer.SetMaterial(m_design.Get());
    if (!m_picture)
        return;
    renderer.OwnMaterial().Set(OverlayImage, m_picture.Get());
    renderer.OwnMaterial().Set(HasOverlay, 1);
}

void GoalFlag::OnUpdate()
{
    if (m_animationTime <= 0)
        return;
    const bool wasFurling = m_animationTime > ChangeTime / 2;
    m_animationTime = std::max(m_animationTime - Engine::Clock::Current().DeltaTime(), 0.0F);
    if (wasFurling && m_animationTime <= ChangeTime / 2 && m_design)
        Show();
    const float width = std::abs(m_animationTime / ChangeTime * 2 - 1);
    GetComponent<Engine::MeshRenderer>()->OwnMaterial().Set(Width, width);
}

} // namespace Game
