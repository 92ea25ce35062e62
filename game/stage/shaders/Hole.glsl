R"glsl(
#pragma blend alpha
#pragma depth test
uniform float _Radius; // 0.75

#ifdef FRAGMENT
const float Lip = 0.2;
const float Depth = 1.3;

// Looks down a pipe that isn't there.
vec3 Inside()
{
    vec3 ray = normalize(world - Eye.xyz);
    float a = dot(ray.xz, ray.xz);
    float b = dot(place, ray.xz);
    float toWall = (sqrt(max(b * b - a * (dot(place, place) - _Radius * _Radius), 0.0)) - b) / a;
    float depth = min(toWall * -ray.y / Depth, 1.0);
    vec3 wall = mix(vec3(0.92, 0.9, 0.86), vec3(0.16, 0.13, 0.16), smoothstep(0.16, 0.2, depth));
    return wall * mix(1.0, 0.35, depth);
}

void main()
{
    float toMiddle = length(place);
    float pixel = fwidth(toMiddle);
    vec3 lip = Lit(vec3(1.0), vec3(0.0, 1.0, 0.0), world, 0.4);
    Result.rgb = mix(Inside(), lip, clamp((toMiddle - _Radius) / pixel + 0.5, 0.0, 1.0));
    Result.a = clamp((_Radius + Lip - toMiddle) / pixel + 0.5, 0.0, 1.0);

    // A ring that runs outwards calls from afar.
    float way = fract(Eye.w * 0.45);
    float ring = clamp((0.07 - abs(toMiddle - _Radius * mix(1.3, 2.25, way))) / pixel + 0.5, 0.0, 1.0);
    Result.rgb = mix(vec3(1.0), Result.rgb, Result.a);
    Result.a = max(Result.a, ring * 0.7 * sin(way * 3.14159));
}
#endif
)glsl"
