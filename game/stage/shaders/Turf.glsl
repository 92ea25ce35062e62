R"glsl(
uniform vec4 _Colour; // 1 1 1 1
uniform vec4 _Checks; // 0.9 0.9 0.9 1

#ifdef FRAGMENT
// Squares of one unit, 0 or 1, smooth where they are smaller than a pixel.
float Checks(vec2 at)
{
    vec2 width = fwidth(at) + 0.001;
    vec2 from = abs(fract((at - 0.5 * width) * 0.5) - 0.5);
    vec2 to = abs(fract((at + 0.5 * width) * 0.5) - 0.5);
    vec2 edges = 2.0 * (from - to) / width;
    return 0.5 - 0.5 * edges.x * edges.y;
}

void main()
{
    vec3 colour = mix(_Colour.rgb, _Checks.rgb, Checks(place / 2.5));
    Result = vec4(Lit(colour, vec3(0.0, 1.0, 0.0), world, 0.05), 1.0);
}
#endif
)glsl"
