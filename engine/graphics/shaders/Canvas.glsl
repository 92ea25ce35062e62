R"glsl(
#pragma blend alpha
#pragma depth none
#pragma cull none
#pragma stencil
uniform sampler2D _MainTex;
uniform vec4 _Colour; // 1 1 1 1

#ifdef VERTEX
#ifndef ChangeVertex // Shaders that move or tint what they draw say it before.
#define ChangeVertex(position, colour)
#endif
out vec4 colour;
out vec2 uv;
out vec2 place;

void main()
{
    vec3 position = Position;
    colour = VertexColour * _Colour;
    ChangeVertex(position, colour);
    gl_Position = WorldToScreen * ToWorld * vec4(position, 1.0);
    uv = UV;
    place = position.xy;
}
#endif

#ifdef FRAGMENT
#ifndef MaskAt // Shaders with masks of their own say it before.
#define MaskAt(place) 1.0
#endif
in vec4 colour;
in vec2 uv;
in vec2 place;

void main()
{
    vec4 picture = texture(_MainTex, uv);
    float inside = InsideClip(place);
#ifdef UI_ALPHACLIP
    // A mask has its picture's shape, however clear the graphic is as a whole.
    if (picture.a * inside < 0.5)
        discard;
#endif
    Result = picture * colour;
    Result.a *= inside * MaskAt(place);
}
#endif
)glsl"
