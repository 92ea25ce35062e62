#include "engine/graphics/Shader.h"

namespace Game
{

namespace
{

using Engine::RegisteredShader;

const RegisteredShader s_toy{
    "Stage/Toy",
#include "game/stage/shaders/Toy.glsl"
};
const RegisteredShader s_turf{
    "Stage/Turf",
#include "game/stage/shaders/Ground.glsl"
#include "game/stage/shaders/Turf.glsl"
};
const RegisteredShader s_zone{
    "Stage/Zone",
#include "game/stage/shaders/Zone.glsl"
};
const RegisteredShader s_hole{
    "Stage/Hole",
#include "game/stage/shaders/Ground.glsl"
#include "game/stage/shaders/Hole.glsl"
};
const RegisteredShader s_flag{
    "Stage/Flag",
#include "game/stage/shaders/Flag.glsl"
};
const RegisteredShader s_shade{
    "Stage/Shade",
#include "game/stage/shaders/Shade.glsl"
};
const RegisteredShader s_sea{
    "Stage/Sea",
#include "game/stage/shaders/Sea.glsl"
};
const RegisteredShader s_sky{
    "Stage/Sky",
#include "game/stage/shaders/Sky.glsl"
};
const RegisteredShader s_ball{
    "Stage/Ball",
#include "game/stage/shaders/Ball.glsl"
};
const RegisteredShader s_aim{
    "Stage/Aim", "#pragma depth test\n"
#include "game/stage/shaders/Aim.glsl"
};
const RegisteredShader s_pull{
    "Stage/Pull", // Over everything: the finger wants to be seen.
    "#pragma depth none\n"
#include "game/stage/shaders/Aim.glsl"
};

} // namespace

} // namespace Game
