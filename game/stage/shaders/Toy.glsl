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
#ifdef GivesWay // To what the player looks at, if it is close to the eye.
    const mat4 Order = mat4(0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5);
    ivec2 pixel = ivec2(gl_FragCoord.xy) & 3;
    if (smoothstep(0.5, 0.72, distance(world, Eye.xyz) / Eye.y) * 16.0 <= Order[pixel.x][pixel.y])
        discard;
#endif
    Result = vec4(Lit(colour.rgb, normalize(normal), world, gloss), 1.0);
}
#endif
)glsl"
