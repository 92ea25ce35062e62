R"glsl(
#pragma tag SoftMaskMaterial Auto
uniform sampler2D _SoftMask0;
uniform sampler2D _SoftMask1;
uniform sampler2D _SoftMask2;
uniform sampler2D _SoftMask3;
uniform float _SoftMask_Count;
uniform float _SoftMask_BorderMode[4];
uniform float _SoftMask_InvertOutsides[4];
uniform mat4 _SoftMask_WorldToMask[4]; // From the canvas's space.
uniform vec4 _SoftMask_Rect[4];
uniform vec4 _SoftMask_UVRect[4];
uniform vec4 _SoftMask_BorderRect[4];  // What lies within the borders,
uniform vec4 _SoftMask_BorderUVRect[4];
uniform vec4 _SoftMask_Repeat[4];      // and how often the picture's middle shows there.

#ifdef FRAGMENT
// Where a place lies on one axis of a sliced picture. The ends and the middle are stretched each by itself.
float SlicedUV(float place, vec4 lines, vec4 uvs, float repeat)
{
    if (place < lines.y)
        return mix(uvs.x, uvs.y, (place - lines.x) / max(lines.y - lines.x, 0.0001));
    if (place > lines.z)
        return mix(uvs.z, uvs.w, (place - lines.z) / max(lines.w - lines.z, 0.0001));
    float part = (place - lines.y) / max(lines.z - lines.y, 0.0001) * repeat;
    return mix(uvs.y, uvs.z, repeat == 1.0 ? part : fract(part));
}

float SoftMaskAt(sampler2D picture, int i, vec2 place)
{
    vec2 inMask = (_SoftMask_WorldToMask[i] * vec4(place, 0.0, 1.0)).xy;
    vec4 rect = _SoftMask_Rect[i];
    vec4 uvs = _SoftMask_UVRect[i];
    vec2 uv = mix(uvs.xy, uvs.zw, (inMask - rect.xy) / max(rect.zw - rect.xy, 0.0001));
    if (_SoftMask_BorderMode[i] > 0.0)
    {
        vec4 inner = _SoftMask_BorderRect[i];
        vec4 innerUVs = _SoftMask_BorderUVRect[i];
        vec2 repeat = _SoftMask_Repeat[i].xy;
        uv.x = SlicedUV(
            inMask.x, vec4(rect.x, inner.x, inner.z, rect.z), vec4(uvs.x, innerUVs.x, innerUVs.z, uvs.z), repeat.x);
        uv.y = SlicedUV(
            inMask.y, vec4(rect.y, inner.y, inner.w, rect.w), vec4(uvs.y, innerUVs.y, innerUVs.w, uvs.w), repeat.y);
    }
    vec2 inside = step(rect.xy, inMask) * step(inMask, rect.zw);
    float alpha = texture(picture, uv).a * inside.x * inside.y;
    return _SoftMask_InvertOutsides[i] > 0.0 ? 1.0 - alpha : alpha;
}

float SoftMasksAt(vec2 place)
{
    float alpha = SoftMaskAt(_SoftMask0, 0, place);
    if (_SoftMask_Count > 1.0)
        alpha *= SoftMaskAt(_SoftMask1, 1, place);
    if (_SoftMask_Count > 2.0)
        alpha *= SoftMaskAt(_SoftMask2, 2, place);
    if (_SoftMask_Count > 3.0)
        alpha *= SoftMaskAt(_SoftMask3, 3, place);
    return alpha;
}
#define MaskAt(place) SoftMasksAt(place)
#endif
)glsl"
#include "engine/graphics/shaders/Canvas.glsl"
