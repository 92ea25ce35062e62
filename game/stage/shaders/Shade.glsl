R"glsl(
#pragma blend alpha
#pragma depth test
#pragma cull none
#ifdef VERTEX
out vec4 colour;
out vec2 away;

void main()
{
    gl_Position = WorldToScreen * ToWorld * vec4(Position, 1.0);
    colour = VertexColour;
    away = UV;
}
#endif

#ifdef FRAGMENT
in vec4 colour;
in vec2 away; // From where things touch, up to 1.

void main()
{
    float near = max(1.0 - length(away), 0.0);
    Result = vec4(colour.rgb, colour.a * near * near);
}
#endif
)glsl"
