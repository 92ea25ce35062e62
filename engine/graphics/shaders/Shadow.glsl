R"glsl(
#pragma cull none
#ifdef VERTEX
void main()
{
    gl_Position = WorldToScreen * ToWorld * vec4(Position, 1.0);
}
#endif

#ifdef FRAGMENT
void main()
{
    Result = vec4(1.0);
}
#endif
)glsl"
