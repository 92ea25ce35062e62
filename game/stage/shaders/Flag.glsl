R"glsl(
#pragma cull none
uniform sampler2D _MainTex;
uniform vec4 _Colour; // 1 1 1 1

#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec2 uv;

void main()
{
    vec3 foot = ToWorld[3].xyz;
    vec3 right = normalize(vec3(foot.z - Eye.z, 0.0, Eye.x - foot.x));
    vec3 towards = vec3(right.z, 0.0, -right.x);
    float phase = UV.x * 5.0 - Eye.w * 5.0 + UV.y * 0.6;
    float reach = 0.22 * sqrt(UV.x);
    world = foot + right * Position.x * 0.96 + vec3(0.0, Position.y - 0.12 * UV.x, 0.0) + towards * sin(phase) * reach;
    normal = normalize(towards - right * cos(phase) * reach * 2.2);
    uv = UV;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec2 uv;

void main()
{
    vec3 colour = texture(_MainTex, uv).rgb * _Colour.rgb;
    // Light comes through from behind.
    Result = vec4(Lit(colour, normalize(vec3(0.0, 0.8, 0.0) + normalize(normal)), world, 0.0), 1.0);
}
#endif
)glsl"
