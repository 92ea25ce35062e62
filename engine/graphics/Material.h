#pragma once

#include "engine/objects/Asset.h"

namespace Engine
{

// A program that draws surfaces, known by its name.
class Shader : public Asset
{
};

// How a surface looks.
class Material : public Asset
{
public:
    Ref<Shader> m_shader;
};

} // namespace Engine
