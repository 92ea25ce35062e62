R"glsl(
precision highp float;
precision highp sampler2DShadow;

layout(std140) uniform View
{
    mat4 WorldToScreen;
    mat4 WorldToShadow;
    vec4 Eye;           // With the game's seconds.
    vec4 ToLight;       // With how dark shadows are.
    vec4 LightColour;
    vec4 SkyColour;     // Light from above,
    vec4 GroundColour;  // and from below.
    vec4 FogColour;
    vec4 FogRange;      // From and to.
};
uniform mat4 ToWorld;

#ifdef VERTEX
layout(location = 0) in vec3 Position;
layout(location = 1) in vec3 Normal;
layout(location = 2) in vec4 VertexColour;
layout(location = 3) in vec2 UV;
layout(location = 4) in vec2 UV1;
#endif

#ifdef FRAGMENT
uniform sampler2DShadow Shadows;
uniform vec4 ClipRect; // In the mesh's space: from and to.
out vec4 Result;

// 1 within the clip, and 0 outside.
float InsideClip(vec2 place)
{
    vec2 inside = step(ClipRect.xy, place) * step(place, ClipRect.zw);
    return inside.x * inside.y;
}

// How much of the sun reaches a place: 1 in the open. The answers of nine places around it make the edge soft.
float Sunlight(vec3 world, vec3 normal)
{
    if (ToLight.w == 0.0)
        return 1.0;
    vec2 pixel = 1.5 / vec2(textureSize(Shadows, 0));
    float reach = 2.0 * pixel.x / length(vec3(WorldToShadow[0].x, WorldToShadow[1].x, WorldToShadow[2].x));
    // From a little above, or surfaces would shade themselves.
    vec3 place = (WorldToShadow * vec4(world + normal * (0.02 + 1.5 * reach), 1.0)).xyz * 0.5 + 0.5;
    float light = 0.0;
    for (int x = -1; x <= 1; ++x)
        for (int y = -1; y <= 1; ++y)
            light += texture(Shadows, vec3(place.xy + vec2(x, y) * pixel, place.z));
    return mix(1.0 - ToLight.w, 1.0, light / 9.0);
}

vec3 Faded(vec3 colour, vec3 world)
{
    return mix(colour, FogColour.rgb, smoothstep(FogRange.x, FogRange.y, distance(world, Eye.xyz)));
}

// The colour of a surface as toys have it: soft light all around, and a highlight as sharp as it is glossy. Light is
// added as light, not as numbers for the screen.
vec3 Lit(vec3 colour, vec3 normal, vec3 world, float gloss)
{
    vec3 toEye = normalize(Eye.xyz - world);
    float sun = Sunlight(world, normal);
    float facing = clamp((dot(normal, ToLight.xyz) + 0.3) / 1.3, 0.0, 1.0);
    vec3 light = mix(GroundColour.rgb, SkyColour.rgb, normal.y * 0.5 + 0.5) + LightColour.rgb * facing * sun;
    vec3 lit = colour * colour * light;
    float highlight = pow(max(dot(normal, normalize(ToLight.xyz + toEye)), 0.0), 8.0 + 120.0 * gloss);
    float rim = pow(1.0 - max(dot(normal, toEye), 0.0), 4.0);
    lit += gloss * (LightColour.rgb * highlight * sun * 0.6 + SkyColour.rgb * rim * 0.35);
    return Faded(sqrt(lit), world);
}
#endif
)glsl"
