R"glsl(
#pragma blend alpha
#pragma depth test
#pragma cull none
#pragma stencil
uniform sampler2D _MainTex;
uniform vec4 _Colour; // 1 1 1 1

uniform mat4 ToScreen;  // From the canvas's space.
uniform vec4 ClipRect;  // In the canvas's space: from, then to.

#ifdef VERTEX
in vec3 Position;
in vec4 VertexColour;
in vec2 UV;
out vec4 colour;
out vec2 uv;
out vec2 place;

void main()
{
    gl_Position = ToScreen * vec4(Position, 1.0);
    colour = VertexColour * _Colour;
    uv = UV;
    place = Position.xy;
}
#endif

#ifdef FRAGMENT
in vec4 colour;
in vec2 uv;
in vec2 place;
out vec4 result;

void main()
{
    vec2 inside = step(ClipRect.xy, place) * step(place, ClipRect.zw);
    result = texture(_MainTex, uv) * colour;
    result.a *= inside.x * inside.y;
#ifdef UI_ALPHACLIP
    if (result.a < 0.001)
        discard;
#endif
}
#endif
)glsl"
