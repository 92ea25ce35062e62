R"glsl(
#ifdef VERTEX
out vec3 world;
out vec3 normal;
out vec4 colour;
out float gloss;

void main()
{
    world = (ToWorld * vec4(Position, 1.0)).xyz;
    normal = mat3(ToWorld) * Normal;
    colour = VertexColour;
    gloss = UV1.x;
    gl_Position = WorldToScreen * vec4(world, 1.0);
}
#endif

#ifdef FRAGMENT
in vec3 world;
in vec3 normal;
in vec4 colour;
in float gloss;

void main()
{
#ifdef GivesWay // To what the player looks at, if it is close to the eye.
    const mat4 Order = mat4(0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5);
    ivec2 pixel = ivec2(gl_FragCoord.xy) & 3;
    if (smoothstep(0.5, 0.72, distance(world, Eye.xyz) / Eye.y) * 16.0 <= Order[pixel.x][pixel.y])
        discard;
#endif
    vec3 paint = colour.rgb;
#ifdef Land // Ripples here and there, and pebbles.
    vec2 at = world.xz;
    float ripple = sin(at.y * 2.4 + 1.5 * sin(at.x * 0.5) + 0.7 * sin(at.x * 1.3 + at.y * 0.4));
    float calm = smoothstep(0.0, 0.7, sin(at.x * 0.17 + 1.3 * sin(at.y * 0.12)) * sin(at.y * 0.15 + 1.7 * sin(at.x * 0.1)));
    paint *= 1.0 - 0.085 * calm * smoothstep(0.1, 0.9, ripple);
    vec2 cell = floor(at * 0.9);
    vec2 chance = fract(sin(vec2(dot(cell, vec2(12.99, 78.23)), dot(cell, vec2(39.35, 11.14)))) * 43758.55);
    float pebble = length((fract(at * 0.9) - 0.2 - 0.6 * chance) * vec2(1.0, 1.5)) - 0.1 * step(0.62, chance.x) * chance.y;
    paint *= mix(0.8, 1.0, smoothstep(-0.01, 0.02, pebble));
#endif
    Result = vec4(Lit(paint, normalize(normal), world, gloss), 1.0);
}
#endif
)glsl"
