#pragma once

#include "engine/graphics/Material.h"

// Spare materials of each shader. They come back as they were left.
namespace Core::MaterialPool
{

Engine::Material& Get(Engine::Shader& shader);
void Release(Engine::Material& material);

} // namespace Core::MaterialPool
