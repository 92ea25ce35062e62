#pragma once

#include "game/stage/EnvironmentLook.h"
#include "game/stage/StageView.h"
#include "game/stage/Wobble.h"
#include "game/world/Level.h"

namespace Game
{

// A course as the player sees it, made of the very shapes that the balls touch. Edges that no ball feels are round.
class CourseView : public StageView
{
public:
    // Once.
    void Build(const Level& level, const EnvironmentLook::Course& look);

    // By its collider. One of a course that doesn't show yet is ignored.
    void HitBumper(int bumper);

    void OnUpdate() override;

private:
    struct Bumper
    {
        Engine::Transform* m_model;
        Wobble m_wobble{0.22F};
    };
    void AddTurf();
    void AddRim();
    void AddWalls();
    void AddBumper(const Engine::Collider& collider);
    void AddZone(LevelObject type, const Engine::Collider& collider);
    Engine::Transform& ShowZone(std::string_view kind, Engine::Vector2 size, Engine::Material& material);
    void AddStart();
    void AddGoal();
    void AddShade();
    // The part of the clear things at that place among them.
    Engine::MeshRenderer& ShowFlat(std::string name, const Engine::Mesh& mesh, Engine::Material& material, int order);

    const Level* m_level = nullptr; // While it is built.
    const EnvironmentLook::Course* m_look = nullptr;
    Engine::Material* m_toy = nullptr;
    std::vector<Bumper> m_bumpers; // By collider.
};

} // namespace Game
