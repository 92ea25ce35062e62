R"glsl(
#pragma blend alpha
uniform vec4 _Colour; // 1 1 1 1
uniform float _Lit;   // 1

#ifdef VERTEX
out vec2 place; // In units from the middle.
out vec2 size;

void main()
{
    size = vec2(length(ToWorld[0].xyz), length(ToWorld[2].xyz));
    place = UV * size;
    gl_Position = WorldToScreen * ToWorld * vec4(Position, 1.0);
}
#endif

#ifdef FRAGMENT
in vec2 place;
in vec2 size;

// To be seen on any ground.
const float Edge = 0.11;
#if defined(Neck) || defined(Disc)
const vec4 EdgeColour = vec4(1.0, 1.0, 1.0, 0.9);
#else
const vec4 EdgeColour = vec4(0.05, 0.1, 0.2, 0.3);
#endif

// How far it is to the shape, below 0 inside, and how thick its colour is there.
#ifdef Ring
vec2 Shape()
{
    float toRing = length(place) - size.x + Edge + 0.18;
    return vec2(abs(toRing) - 0.18, 1.0);
}
#endif
#ifdef Disc
vec2 Shape()
{
    float away = length(place) / (size.x - Edge);
    return vec2(length(place) - size.x + Edge, mix(0.35, 0.95, smoothstep(0.55, 0.75, away)));
}
#endif
#ifdef Neck
vec2 Shape()
{
    float along = place.y / size.y * 0.5 + 0.5;
    return vec2(abs(place.x) - mix(0.12, size.x - Edge, along * along), 0.8);
}
#endif
#ifdef Head
vec2 Shape()
{
    vec2 tip = vec2(0.0, size.y - 0.35);
    vec2 side = vec2(size.x - 0.35, 0.35 - size.y) - tip;
    vec2 from = vec2(abs(place.x), place.y) - tip;
    float toLine = length(from - side * clamp(dot(from, side) / dot(side, side), 0.0, 1.0));
    return vec2(toLine - 0.22, mix(0.4, 1.0, _Lit));
}
#endif
#ifdef Way
vec2 Shape()
{
    const float Space = 1.5;
    float along = place.y + size.y;
    vec2 spot = vec2(place.x, mod(along - Eye.w * 3.0, Space) - Space * 0.5);
    return vec2(length(spot) - 0.3, smoothstep(0.0, 0.8, along) * smoothstep(0.0, 0.7, 1.0 - along / (2.0 * size.y)));
}
#endif

void main()
{
    vec2 shape = Shape();
    float pixel = length(fwidth(place)) * 0.7;
    float inside = clamp(0.5 - shape.x / pixel, 0.0, 1.0);
    float around = clamp(0.5 - (shape.x - Edge) / pixel, 0.0, 1.0);
    vec3 colour = _Colour.rgb;
#ifdef Head
    colour = mix(vec3(1.0), colour, _Lit);
#endif
    Result = vec4(mix(EdgeColour.rgb, colour, inside), mix(EdgeColour.a * around, 1.0, inside) * shape.y);
}
#endif
)glsl"
