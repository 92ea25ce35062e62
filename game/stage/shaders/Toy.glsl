R"glsl(
#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec4 colour;
out float gloss;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    normal = mat3(ToWorld) * Normal;
    colour = VertexColour;
    gloss = UV1.x;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec4 colour;
in float gloss;

void main()
{
    Result = vec4(Lit(colour.rgb, normalize(normal), world, gloss), 1.0);
}
#endif
)glsl"
