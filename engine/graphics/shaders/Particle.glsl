R"glsl(
#pragma depth test
#pragma cull none
uniform sampler2D _MainTex;
uniform vec4 _Colour;   // 1 1 1 1
uniform float _Softness; // 0.5

#ifdef VERTEX
out vec4 colour;
out vec2 uv;
out vec3 world;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    colour = VertexColour * _Colour;
    uv = UV;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec4 colour;
in vec2 uv;
in vec3 world;

void main()
{
    Result = texture(_MainTex, uv) * colour;
    Result.rgb = Faded(Result.rgb, world);
    float away = 0.0;
#ifdef ROUND
    away = length(uv - 0.5) * 2.0;
#endif
#ifdef BALLOON
    vec2 at = (uv - vec2(0.5, 0.56)) * vec2(2.5, 2.27);
    float knot = max(abs(at.x) - 0.1 - 0.3 * (-1.0 - at.y), abs(at.y + 1.08) - 0.12);
    away = min(length(at), 1.0 + knot * 6.0);
    Result.rgb = mix(Result.rgb, Result.rgb * 0.72, smoothstep(0.2, 1.0, length(at - vec2(-0.35, 0.4)) * 0.6));
    Result.rgb += 0.55 * (1.0 - smoothstep(0.1, 0.22, length((at - vec2(-0.38, 0.42)) * vec2(1.0, 0.75))));
#endif
#ifdef HOOP
    away = length(uv - 0.5) * 2.0;
    Result.a *= smoothstep(0.72, 0.86, away);
#endif
#ifdef BAND
    away = abs(uv.y - 0.5) * 2.0;
#endif
    Result.a *= 1.0 - smoothstep(1.0 - max(_Softness, 0.08), 1.0, away);
}
#endif
)glsl"
