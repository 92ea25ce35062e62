#pragma once

#include "engine/graphics/Renderer.h"

namespace Game
{

class GoalFlag;

// Something that is seen of a match, with meshes and materials that are made for it and go with it.
class StageView : public Engine::Component
{
public:
    void OnDestroy() override;

protected:
    Engine::Mesh& MakeMesh();
    // On the ground, from -1 to 1 both ways, as its texture coordinates are.
    Engine::Mesh& MakeSquare();
    Engine::Material& MakeMaterial(std::string_view shader);
    // Below this object.
    Engine::MeshRenderer& Show(std::string name, const Engine::Mesh& mesh, Engine::Material& material);
    // It always hangs to the viewer's right of its place, and waves. Without a design it has the colour.
    GoalFlag& ShowFlag(const Engine::Colour& plain);

private:
    std::vector<Engine::Ref<Engine::Object>> m_made;
};

} // namespace Game
