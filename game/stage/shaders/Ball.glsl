R"glsl(
uniform vec4 _backgroundColor; // 1 1 1 1

#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec3 place;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    normal = mat3(ToWorld) * Normal;
    place = Position;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec3 place;

float Above(float value, float edge)
{
    return clamp((value - edge) / fwidth(value) + 0.5, 0.0, 1.0);
}

vec3 Pattern(vec3 at)
{
    float up = abs(at.y);
    float white = Above(up, 0.07) * (1.0 - Above(up, 0.2)) + Above(up, 0.86);
    return mix(_backgroundColor.rgb, vec3(1.0), white);
}

void main()
{
    Result = vec4(Lit(Pattern(normalize(place)), normalize(normal), world, 0.8), 1.0);
}
#endif
)glsl"
