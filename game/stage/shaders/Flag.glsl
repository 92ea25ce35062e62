R"glsl(
#pragma cull none
uniform sampler2D _MainTex;
uniform vec4 _Colour; // 1 1 1 1
uniform float _Width; // 1
// A light that runs over what is bright, as often a second as its last value says.
uniform vec4 _Shimmer; // 0 0 0 0
uniform float _Flicker; // 0 how far the picture bends to and fro, as fire does, in its widths
uniform sampler2D _overlayImage; // On top of the design.
uniform float _HasOverlay; // 0

#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec2 uv;

void main()
{
    vec3 foot = ToWorld[3].xyz;
    vec3 right = normalize(vec3(foot.z - Eye.z, 0.0, Eye.x - foot.x));
    vec3 towards = vec3(right.z, 0.0, -right.x);
    float phase = UV.x * 5.0 - Eye.w * 5.0 + UV.y * 0.6;
    float reach = 0.22 * sqrt(UV.x) * _Width;
    world = foot + right * Position.x * 0.96 * _Width + vec3(0.0, Position.y - 0.12 * UV.x, 0.0) + towards * sin(phase) * reach;
    normal = normalize(towards - right * cos(phase) * reach * 2.2);
    uv = UV;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec2 uv;

float Inside(float distance)
{
    return clamp(0.5 - distance / max(fwidth(distance), 0.0001), 0.0, 1.0);
}

float ToLine(vec2 at, vec2 from, vec2 to)
{
    vec2 way = to - from;
    return length(at - from - way * clamp(dot(at - from, way) / dot(way, way), 0.0, 1.0));
}

float ToBox(vec2 at, vec2 size)
{
    vec2 beyond = abs(at) - size;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0);
}

// In units from the flag's middle, which measures 2.3 by 1.4.
#if defined(STRIPES)
vec3 Design(vec2 at)
{
    float wave = abs(fract((at.x + at.y) * 1.25) - 0.5) - 0.25;
    return mix(vec3(1.0, 0.97, 0.92), vec3(0.93, 0.22, 0.27), Inside(wave));
}
#elif defined(CHECKERS)
vec3 Design(vec2 at)
{
    vec2 square = fract(at / 0.7) - 0.5;
    float corner = square.x * square.y;
    return mix(vec3(0.97), vec3(0.1, 0.11, 0.15), Inside(corner));
}
#elif defined(WAVES)
vec3 Design(vec2 at)
{
    float height = at.y + 0.11 * sin(at.x * 5.5);
    vec3 colour = mix(vec3(0.72, 0.93, 1.0), vec3(0.25, 0.7, 0.95), Inside(height - 0.3));
    colour = mix(colour, vec3(1.0), Inside(abs(height - 0.3) - 0.05));
    colour = mix(colour, vec3(0.08, 0.42, 0.82), Inside(height + 0.2));
    return mix(colour, vec3(1.0), Inside(abs(height + 0.2) - 0.05));
}
#elif defined(PIRATE)
vec3 Design(vec2 at)
{
    vec2 folded = vec2(abs(at.x), at.y);
    float bones = min(ToLine(folded, vec2(0.0, -0.28), vec2(0.62, 0.05)), ToLine(folded, vec2(0.0, -0.28), vec2(0.62, -0.58)));
    float skull = min(length(at - vec2(0.0, 0.16)) - 0.36, ToBox(at - vec2(0.0, -0.18), vec2(0.17, 0.15)) - 0.04);
    float holes = min(length(folded - vec2(0.15, 0.1)) - 0.105, length(at - vec2(0.0, -0.08)) - 0.045);
    vec3 colour = mix(vec3(0.09, 0.09, 0.13), vec3(0.96), Inside(bones - 0.07));
    colour = mix(colour, vec3(0.09, 0.09, 0.13), Inside(skull - 0.06));
    return mix(mix(colour, vec3(0.96), Inside(skull)), vec3(0.09, 0.09, 0.13), Inside(holes));
}
#elif defined(DRAGON) // An eye among scales.
vec3 Design(vec2 at)
{
    vec2 scale = at * vec2(3.4, 4.2);
    scale.x += 0.5 * mod(floor(scale.y), 2.0);
    float rim = length(fract(scale) - vec2(0.5, 1.0)) - 0.54;
    vec3 colour = mix(vec3(0.04, 0.35, 0.26), vec3(0.1, 0.62, 0.38), Inside(rim));
    float lid = length(vec2(at.x, abs(at.y) + 0.55)) - 0.92;
    colour = mix(colour, vec3(0.03, 0.12, 0.1), Inside(lid - 0.07));
    colour = mix(colour, mix(vec3(1.0, 0.45, 0.08), vec3(1.0, 0.88, 0.2), Inside(length(at) - 0.3)), Inside(lid));
    return mix(colour, vec3(0.05), Inside(length(vec2(abs(at.x) + 0.3, at.y)) - 0.4));
}
#elif defined(CROWN)
vec3 Design(vec2 at)
{
    vec2 folded = vec2(abs(at.x), at.y);
    float tips = 0.36 - abs(mod(folded.x + 0.26, 0.52) - 0.26) * 1.7;
    float crown = max(max(folded.x - 0.55, -0.34 - at.y), at.y - tips);
    float balls = min(length(at - vec2(0.0, 0.42)), length(folded - vec2(0.52, 0.42))) - 0.08;
    vec3 colour = mix(vec3(0.42, 0.16, 0.66), vec3(0.52, 0.24, 0.78), Inside(abs(fract(at.x * 2.0) - 0.5) - 0.25));
    colour = mix(colour, vec3(1.0, 0.8, 0.2), Inside(min(crown, balls)));
    colour = mix(colour, vec3(0.9, 0.55, 0.1), Inside(ToBox(at - vec2(0.0, -0.24), vec2(0.55, 0.035))));
    return mix(colour, vec3(0.95, 0.2, 0.35), Inside(length(at - vec2(0.0, -0.04)) - 0.075));
}
#elif defined(PLAIN) // The plain ball.
vec3 Design(vec2 at)
{
    float ball = length(at) - 0.46;
    float belts = min(abs(at.y - 0.09), abs(at.y + 0.09)) - 0.035;
    float colours = max(ball, -belts);
    vec3 colour = mix(vec3(1.0, 0.78, 0.22), vec3(1.0), Inside(ball - 0.07));
    return mix(colour, vec3(0.24, 0.5, 0.88), Inside(colours));
}
#else
vec3 Design(vec2 at)
{
    return vec3(1.0);
}
#endif

void main()
{
    vec2 at = uv + _Flicker * sin(uv.yx * vec2(9.0, 12.0) - Eye.w * vec2(5.0, 7.0)) * sin(uv * 3.1416);
    vec3 colour = texture(_MainTex, at).rgb * _Colour.rgb * Design((at - 0.5) * vec2(2.3, 1.4));
    vec4 overlay = texture(_overlayImage, at);
    colour = mix(colour, overlay.rgb, overlay.a * _HasOverlay);
    // Light comes through from behind.
    vec3 lit = Lit(colour, normalize(vec3(0.0, 0.8, 0.0) + normalize(normal)), world, 0.0);
    float bright = smoothstep(0.7, 1.0, max(colour.r, max(colour.g, colour.b)));
    float light = abs(fract(uv.x * 0.6 + uv.y * 0.3 - Eye.w * _Shimmer.w) - 0.5);
    Result = vec4(lit + _Shimmer.rgb * bright * smoothstep(0.25, 0.0, light), 1.0);
}
#endif
)glsl"
