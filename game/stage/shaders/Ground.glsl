R"glsl(
#ifdef VERTEX
out vec3 world;
out vec2 place;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    place = Position.xz;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec2 place;
#endif
)glsl"
