R"glsl(
uniform vec4 _Colour; // 0.5 0.9 0.9 1
uniform vec4 _Deep;   // 0.1 0.5 0.7 1

#ifdef VERTEX
out vec3 world;
out float depth;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    depth = UV1.x;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in float depth;

float Waves(vec2 at)
{
    return sin(at.x * 0.9 + 1.3 * sin(at.y * 0.6 + Eye.w * 0.5) + Eye.w * 0.7) *
           sin(at.y * 1.1 + 1.1 * sin(at.x * 0.5 - Eye.w * 0.4));
}

void main()
{
    float waves = Waves(world.xz);
    vec3 colour = mix(_Colour.rgb, _Deep.rgb, smoothstep(0.0, 2.6, depth));
    colour += 0.05 * smoothstep(0.55, 0.7, waves);
    float wash = depth + 0.07 * waves + 0.09 * sin(Eye.w * 0.8);
    float foam = smoothstep(0.2, 0.14, wash) + 0.45 * (smoothstep(0.34, 0.38, wash) - smoothstep(0.46, 0.5, wash));
    colour = mix(colour, vec3(1.0), clamp(foam, 0.0, 1.0));
    vec3 normal = normalize(vec3(waves * 0.06, 1.0, Waves(world.zx + 2.0) * 0.06));
    Result = vec4(Lit(colour, normal, world, 0.55), 1.0);
}
#endif
)glsl"
