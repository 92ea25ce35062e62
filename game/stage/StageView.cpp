#include "game/stage/StageView.h"

#include "engine/objects/Transform.h"
#include "game/stage/GoalFlag.h"

namespace Game
{

void StageView::OnDestroy()
{
    for (const Engine::Ref<Engine::Object>& made : m_made)
        if (made)
            Engine::DestroyImmediate(made.Get());
}

Engine::Mesh& StageView::MakeMesh()
{
    auto& mesh = Engine::Asset::Create<Engine::Mesh>();
    m_made.emplace_back(&mesh);
    return mesh;
}

Engine::Mesh& StageView::MakeSquare()
{
    Engine::Mesh& mesh = MakeMesh();
    mesh.AddQuad(
        {{{.m_position = {-1, 0, -1}, .m_uv = {-1, -1}},
          {.m_position = {-1, 0, 1}, .m_uv = {-1, 1}},
          {.m_position = {1, 0, 1}, .m_uv = {1, 1}},
          {.m_position = {1, 0, -1}, .m_uv = {1, -1}}}});
    return mesh;
}

Engine::Material& StageView::MakeMaterial(std::string_view shader)
{
    Engine::Material& material = Engine::Material::Create(*Engine::Shader::Find(shader));
    m_made.emplace_back(&material);
    return material;
}

Engine::MeshRenderer& StageView::Show(std::string name, const Engine::Mesh& mesh, Engine::Material& material)
{
    auto& renderer = Engine::GameObject::Create(std::move(name), &GetTransform()).AddComponent<Engine::MeshRenderer>();
    renderer.m_mesh = &mesh;
    renderer.SetMaterial(&material);
    return renderer;
}

GoalFlag& StageView::ShowFlag(const Engine::Colour& plain)
{
    Engine::Mesh& cloth = MakeMesh();
    GoalFlag::AddCloth(cloth);
    Engine::Material& material = MakeMaterial("Stage/Flag");
    material.Set("_Colour", plain);
    Engine::MeshRenderer& flag = Show("Flag", cloth, material);
    flag.m_castsShadows = false;
    return flag.GetGameObject().AddComponent<GoalFlag>();
}

} // namespace Game
