#include "packages/core/gameobjectpool/MaterialPool.h"

#include "engine/context/Context.h"
#include "packages/core/collections/ListUtils.h"

#include <unordered_map>

namespace Core::MaterialPool
{

namespace
{
const Engine::ApplicationState<std::unordered_map<int, std::vector<Engine::Ref<Engine::Material>>>>
    s_materials; // By the shader's instance id.
} // namespace

Engine::Material& Get(Engine::Shader& shader)
{
    auto& spare = (*s_materials)[shader.InstanceId()];
    while (!spare.empty())
        if (Engine::Material* material = ListUtils::PopLast(spare).Get())
            return *material;
    return Engine::Material::Create(shader);
}

void Release(Engine::Material& material)
{
    ListUtils::AddIfNotExist((*s_materials)[material.GetShader()->InstanceId()], &material);
}

} // namespace Core::MaterialPool
