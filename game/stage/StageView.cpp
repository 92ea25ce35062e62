#include "game/stage/StageView.h"

#include "engine/objects/Transform.h"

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

} // namespace Game
