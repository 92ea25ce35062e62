#include "engine/graphics/Shader.h"

namespace Engine
{

namespace
{

const RegisteredShader s_canvas{
    "UI/Default",
#include "engine/graphics/shaders/Canvas.glsl"
};

} // namespace

} // namespace Engine
