R"glsl(
#pragma blend alpha
#pragma depth test
uniform vec4 _Colour; // 1 1 1 1
uniform vec4 _Deep;   // 0.5 0.5 0.5 1

#ifdef VERTEX
out vec3 world;
out vec2 place;
out vec2 size;
out vec3 eye;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    place = UV;
    size = UV1;
    eye = transpose(mat3(ToWorld)) * (Eye.xyz - world);
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec2 place; // From the middle.
in vec2 size;  // To the sides.
in vec3 eye;

// Below 0 inside, with round corners.
float ToEdge()
{
    const float Corner = 0.7;
    vec2 beyond = abs(place) - size + Corner;
    return length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - Corner;
}

#ifdef Water
const float Depth = 1.1;

float Ripples(vec2 at)
{
    vec2 bend = vec2(sin(at.y * 1.3 + Eye.w * 0.9), sin(at.x * 1.1 - Eye.w * 0.7));
    return 0.5 + 0.25 * (sin(at.x * 1.7 + bend.x * 1.5 + Eye.w) + sin(at.y * 1.9 + bend.y * 1.5 - Eye.w * 0.8));
}

// Looks into a basin that isn't there.
vec3 Surface(float edge, out vec3 normal, out float gloss)
{
    vec3 ray = refract(normalize(-eye), vec3(0.0, 1.0, 0.0), 0.75);
    vec2 toWalls = (sign(ray.xz) * size - place) / ray.xz;
    float toFloor = Depth / -ray.y;
    float toWall = min(toWalls.x, toWalls.y);
    vec2 hit = place + ray.xz * min(toFloor, toWall);
    float depth = min(toFloor, toWall) * -ray.y / Depth;
    vec3 colour = mix(_Colour.rgb, _Deep.rgb, depth * (toWall < toFloor ? 0.75 : 1.0));
    colour += 0.16 * pow(Ripples(hit * 1.5), 4.0) * depth;
    normal = normalize(vec3(Ripples(place) - 0.5, 9.0, Ripples(place.yx + 3.0) - 0.5));
    gloss = 0.9;
    float foam = edge + 0.28 + 0.1 * sin(place.x * 2.3 + Eye.w) * sin(place.y * 2.7 - Eye.w * 0.8);
    return mix(colour, vec3(0.97, 1.0, 1.0), smoothstep(-0.04, 0.04, foam) * 0.9);
}
#endif

#ifdef Ice
vec3 Surface(float edge, out vec3 normal, out float gloss)
{
    normal = vec3(0.0, 1.0, 0.0);
    gloss = 1.0;
    float along = place.x + place.y + 0.12 * dot(normalize(eye).xz, vec2(8.0));
    float streak = smoothstep(0.32, 0.35, fract(along * 0.16)) - smoothstep(0.5, 0.53, fract(along * 0.16));
    streak += smoothstep(0.58, 0.61, fract(along * 0.16)) - smoothstep(0.64, 0.67, fract(along * 0.16));
    vec3 colour = mix(_Deep.rgb, _Colour.rgb, 0.35 + 0.5 * streak);
    return mix(colour, vec3(1.0), smoothstep(-0.4, -0.34, edge) * 0.85);
}
#endif

#ifdef Dirt
vec3 Surface(float edge, out vec3 normal, out float gloss)
{
    gloss = 0.0;
    float wave = place.y * 5.0 + 0.9 * sin(place.x * 0.9) + 0.4 * sin(place.x * 2.1 + 1.0);
    float calm = smoothstep(-0.25, -0.7, edge);
    normal = normalize(vec3(0.0, 1.0, 0.55 * cos(wave) * calm));
    vec3 colour = mix(_Deep.rgb, _Colour.rgb, 0.6 + 0.4 * sin(wave) * calm);
    return mix(colour, _Deep.rgb, smoothstep(-0.3, 0.0, edge) * 0.6);
}
#endif

#ifdef Start
vec3 Surface(float edge, out vec3 normal, out float gloss)
{
    normal = vec3(0.0, 1.0, 0.0);
    gloss = 0.0;
    return vec3(1.0);
}
#endif

void main()
{
    float edge = ToEdge();
    float alpha = clamp(0.5 - edge / fwidth(edge), 0.0, 1.0);
    vec3 normal;
    float gloss;
    vec3 colour = Surface(edge, normal, gloss);
#ifdef Start // Chalk on the turf.
    float pixel = fwidth(edge);
    float line = clamp(0.5 + (0.09 - abs(edge + 0.15)) / pixel, 0.0, 1.0);
    alpha *= mix(0.14, 0.85, line);
#endif
    Result = vec4(Lit(colour, normal, world, gloss), alpha);
}
#endif
)glsl"
