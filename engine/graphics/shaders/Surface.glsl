R"glsl(
uniform sampler2D _MainTex;
uniform vec4 _Colour; // 1 1 1 1
uniform float _Gloss; // 0.3

#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec4 colour;
out vec2 uv;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    normal = mat3(ToWorld) * Normal;
    colour = VertexColour * _Colour;
    uv = UV;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec4 colour;
in vec2 uv;

void main()
{
    Result = vec4(Lit(texture(_MainTex, uv).rgb * colour.rgb, normalize(normal), world, _Gloss), 1.0);
}
#endif
)glsl"
