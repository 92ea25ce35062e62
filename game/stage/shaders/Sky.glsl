R"glsl(
#pragma cull none
#ifdef VERTEX
out vec4 colour;

void main()
{
    gl_Position = WorldToScreen * vec4(Position + Eye.xyz, 1.0);
    colour = VertexColour;
}
#endif

#ifdef FRAGMENT
in vec4 colour;

void main()
{
    Result = vec4(colour.rgb, 1.0);
}
#endif
)glsl"
