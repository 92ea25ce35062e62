R"glsl(
uniform vec4 _backgroundColor;   // 1 1 1 1
uniform sampler2D _overlayImage; // Around the ball, from pole to pole.

// A second picture, of what moves or glows, with the keyword LIVELY.
uniform sampler2D _innerImage;
uniform float _depth; // 0 below the surface, in the ball's radii, or above it if negative,
uniform float _turns; // 0 around the ball in a minute,
uniform float _flow;  // 0 how far it bends to and fro,
uniform float _glow;  // 0 how bright it is in the dark,
uniform float _beats; // 0 how often its depth and glow come and go in a minute.

#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec3 place;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    normal = mat3(ToWorld) * Normal;
    place = Position;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec3 place;

const float Pi = 3.14159;

float Above(float value, float edge)
{
    return clamp((value - edge) / max(fwidth(value), 0.0001) + 0.5, 0.0, 1.0);
}

float Around(vec3 at)
{
    return atan(at.z, at.x) / (2.0 * Pi) + 0.5;
}

// From 0 to 1, another for each place.
float Chance(vec2 at)
{
    return fract(sin(dot(at, vec2(12.9898, 78.233))) * 43758.5453);
}

// As seen from where faces look: backwards and up, to who plays the ball.
vec3 Face(vec3 at)
{
    return vec3(at.x, (at.y + at.z) * 0.7071, (at.z - at.y) * 0.7071);
}

#if defined(MARBLE)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float swirl = sin(at.x * 3.0 + 2.5 * sin(at.y * 2.6 + 1.5 * sin(at.z * 3.1)));
    vec3 colour = mix(vec3(0.96, 0.97, 1.0), vec3(0.25, 0.55, 0.95), smoothstep(-0.15, 0.35, swirl));
    return mix(colour, vec3(0.05, 0.25, 0.62), smoothstep(0.72, 0.95, swirl));
}
#elif defined(BEACH)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float wedge = Around(at) * 6.0;
    int kind = int(wedge);
    vec3 bright = kind == 0 ? vec3(1.0, 0.3, 0.32) : kind == 2 ? vec3(1.0, 0.8, 0.2) : vec3(0.2, 0.6, 0.98);
    vec3 colour = kind % 2 == 0 ? bright : vec3(1.0);
    return mix(colour, vec3(1.0), Above(abs(at.y), 0.93));
}
#elif defined(MELON)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float stripe = sin(Around(at) * 2.0 * Pi * 8.0 + 1.1 * sin(at.y * 7.0) + 0.5 * sin(at.y * 17.0));
    return mix(vec3(0.5, 0.84, 0.36), vec3(0.08, 0.42, 0.2), Above(stripe, 0.1));
}
#elif defined(DISCO)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float row = floor((asin(at.y) / Pi + 0.5) * 9.0);
    float tiles = max(floor(18.0 * cos(((row + 0.5) / 9.0 - 0.5) * Pi)), 3.0);
    vec2 tile = vec2(floor(Around(at) * tiles), row);
    float light = Chance(tile + floor(Eye.w * 3.0 + Chance(tile) * 3.0) * 0.1);
    vec3 tint = 0.88 + 0.12 * cos(6.283 * (Chance(tile.yx) + vec3(0.0, 0.33, 0.67)));
    glow = tint * 0.35 * step(0.82, light);
    return mix(vec3(0.45, 0.5, 0.62), vec3(0.95, 0.97, 1.0), light) * tint;
}
#elif defined(LAVA)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    vec3 bent = at * 3.2 + 0.7 * sin(at.yzx * 4.3);
    float crack = abs(sin(bent.x) * sin(bent.y + 1.0) + sin(bent.z) * 0.6);
    float heat = 1.0 - smoothstep(0.04, 0.26, crack);
    glow = heat * mix(vec3(1.0, 0.25, 0.02), vec3(1.0, 0.85, 0.2), heat) * (0.85 + 0.15 * sin(Eye.w * 3.0));
    return vec3(0.24, 0.14, 0.15);
}
#elif defined(GALAXY)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float cloud = 0.5 + 0.5 * sin(at.x * 2.4 + 2.0 * sin(at.y * 2.2 + Eye.w * 0.2) + sin(at.z * 4.0));
    vec3 colour = mix(vec3(0.16, 0.08, 0.42), vec3(0.75, 0.25, 0.85), cloud * cloud);
    vec2 cell = vec2(Around(at) * 16.0, (at.y * 0.5 + 0.5) * 10.0);
    vec2 star = fract(cell) - 0.3 - 0.4 * vec2(Chance(floor(cell)), Chance(floor(cell) + 7.0));
    float size = 0.05 + 0.12 * Chance(floor(cell) + 3.0);
    glow = vec3(0.9, 0.95, 1.0) * smoothstep(size, size * 0.4, length(star)) + 0.12 * colour;
    return colour;
}
#elif defined(DOTS)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    // The corners of a cube and of its dual.
    vec3 corner = sign(at) * 0.57735;
    vec3 away = abs(at);
    float nearest = max(dot(at, corner), max(away.x, max(away.y, away.z)));
    return mix(vec3(0.98, 0.42, 0.68), vec3(1.0), Above(nearest, 0.955));
}
#elif defined(TENNIS)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float seam = abs(at.y - 0.62 * sin(2.0 * atan(at.z, at.x)) * sqrt(1.0 - at.y * at.y * 0.5));
    float felt = 0.03 * (Chance(floor(at.xy * 40.0)) - 0.5);
    return mix(vec3(1.0), vec3(0.8, 0.95, 0.2) + felt, Above(seam, 0.085));
}
#elif defined(BASKET)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float bow = abs(abs(at.x) - 0.52 - 0.25 * at.y * at.y);
    float seam = min(min(abs(at.y), abs(at.z)), bow);
    return mix(vec3(0.22, 0.12, 0.1), vec3(1.0, 0.5, 0.14), Above(seam, 0.045));
}
#elif defined(CANDY)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float swirl = sin(Around(at) * 2.0 * Pi * 5.0 + 3.2 * at.y);
    vec3 colour = mix(vec3(1.0), vec3(0.95, 0.16, 0.3), Above(swirl, 0.0));
    return mix(colour, vec3(0.2, 0.8, 0.62), Above(abs(at.y), 0.94));
}
#elif defined(SMILE)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    at = Face(at);
    vec2 face = vec2(abs(at.x), at.y);
    float eye = length((face - vec2(0.28, 0.28)) * vec2(1.5, 1.0)) - 0.17;
    float mouth = max(abs(length(vec2(at.x, at.y - 0.02)) - 0.5) - 0.065, at.y + 0.12);
    float dark = at.z < 0.0 ? min(eye, mouth) : 1.0;
    return mix(vec3(0.25, 0.13, 0.05), vec3(1.0, 0.82, 0.16), Above(dark, 0.0));
}
#elif defined(EIGHT)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    at = Face(at);
    vec2 face = at.xy;
    float rings = min(abs(length(face - vec2(0.0, 0.14)) - 0.11), abs(length(face + vec2(0.0, 0.13)) - 0.14));
    vec3 spot = mix(vec3(0.05), vec3(1.0), Above(rings, 0.045));
    float away = max(length(face), step(0.0, at.z) * 2.0);
    return mix(spot, vec3(0.1, 0.1, 0.14), Above(away, 0.48));
}
#elif defined(PLANET)
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float band = sin(at.y * 9.0 + 0.35 * sin(at.x * 6.0) + 0.35 * sin(at.z * 5.0));
    vec3 colour = mix(vec3(0.45, 0.3, 0.85), vec3(0.72, 0.56, 0.98), smoothstep(-0.3, 0.3, band));
    colour = mix(colour, vec3(1.0, 0.76, 0.62), smoothstep(0.62, 0.9, band));
    float storm = length(vec2(length(at - normalize(vec3(0.5, 0.35, 0.8))), 2.2 * (at.y - 0.33)));
    return mix(vec3(1.0, 0.55, 0.45), colour, smoothstep(0.3, 0.36, storm));
}
#else
vec3 Pattern(vec3 at, inout vec3 glow)
{
    float up = abs(at.y);
    float white = Above(up, 0.07) * (1.0 - Above(up, 0.2)) + Above(up, 0.86);
    return mix(_backgroundColor.rgb, vec3(1.0), white);
}
#endif

// As sharp as the ball is large: what changes from pixel to pixel jumps where the picture's ends meet.
vec4 Picture(sampler2D image, vec3 at, float turned)
{
    float height = float(textureSize(image, 0).y);
    float texels = max(0.4 * height * min(length(dFdx(at)), length(dFdy(at))), 1.0);
    float pole = 0.5 * texels / height;
    return textureLod(image, vec2(Around(at) + turned, clamp(at.y * 0.5 + 0.5, pole, 1.0 - pole)), log2(texels));
}

#ifdef LIVELY
void AddInner(vec3 at, inout vec3 colour, inout vec3 glow)
{
    float beat = 0.5 + 0.5 * cos(Eye.w * _beats / 60.0 * 2.0 * Pi);
    vec3 toEye = normalize((Eye.xyz - world) * mat3(ToWorld));
    vec3 inner = normalize(at - _depth * beat * toEye);
    inner = normalize(inner + _flow * sin(inner.yzx * 5.0 + Eye.w * vec3(0.7, 0.9, 1.1)));
    vec4 shown = Picture(_innerImage, inner, Eye.w * _turns / 60.0);
    colour = mix(colour, shown.rgb, shown.a);
    glow += shown.rgb * shown.a * _glow * beat;
}
#endif

void main()
{
    vec3 at = normalize(place);
    vec3 glow = vec3(0.0);
    vec3 colour = Pattern(at, glow) * Picture(_overlayImage, at, 0.0).rgb;
#ifdef LIVELY
    AddInner(at, colour, glow);
#endif
    Result = vec4(Lit(colour, normalize(normal), world, 0.8) + glow, 1.0);
}
#endif
)glsl"
