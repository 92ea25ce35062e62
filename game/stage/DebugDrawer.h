#pragma once

#include "game/stage/StageView.h"
#include "packages/models/ModelBuilder.h"

namespace Game
{

// For developers: lines and boxes among what is seen of a match. Each shows in one picture, so draw it in every frame.
class DebugDrawer : public StageView
{
public:
    void DrawLine(const Engine::Vector3& from, const Engine::Vector3& to, const Engine::Colour& colour);
    void DrawCube(const Engine::Vector3& position, const Engine::Vector3& size, const Engine::Colour& colour);

    void OnWake() override;
    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<DebugDrawer>& type) { type.Base<Engine::Component>(); }

private:
    Models::ModelBuilder m_drawn;
    Engine::Mesh* m_mesh = nullptr;
};

} // namespace Game
