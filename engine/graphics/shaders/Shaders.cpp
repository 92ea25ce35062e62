/*
 * Registers shaders by name, with sources that the preprocessor pulls in from .glsl files as
 * string literals.
 */
#include "engine/graphics/Shader.h"

namespace Engine
{

const std::string_view ShaderText::Common =
#include "engine/graphics/shaders/Common.glsl"
    ;

namespace
{

const RegisteredShader s_canvas{
    "UI/Default",
#include "engine/graphics/shaders/Canvas.glsl"
};
const RegisteredShader s_surface{
    "Surface",
#include "engine/graphics/shaders/Surface.glsl"
};
const RegisteredShader s_shadow{
    "Shadow",
#include "engine/graphics/shaders/Shadow.glsl"
};
// Adjacent literals join, so the blend line stands before the source; Particle.glsl serves twice
// this way.
const RegisteredShader s_particle{
    "Particle", "#pragma blend alpha\n"
#include "engine/graphics/shaders/Particle.glsl"
};
const RegisteredShader s_glow{
    "Glow", "#pragma blend add\n"
#include "engine/graphics/shaders/Particle.glsl"
};

} // namespace

} // namespace Engine
