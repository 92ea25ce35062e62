R"glsl(
uniform vec4 _fadeRange;
// How much larger a letter is before it shows, and once it has gone.
uniform float _fadeInScale;
uniform float _fadeOutScale;
uniform float _slideGap;

#ifdef VERTEX
// Letters count from 0 to 1.
void FadeLetter(inout vec3 position, inout vec4 colour)
{
    float shown = clamp((_fadeRange.z - UV1.x) * _fadeRange.w + 1.0, 0.0, 1.0);
    float left = clamp((UV1.x - _fadeRange.x) * _fadeRange.y, 0.0, 1.0);
    position += Normal * (_fadeInScale * (1.0 - shown) + _fadeOutScale * (1.0 - left));
    position.y += _slideGap * (shown - left);
    colour.a *= shown * left;
}
#define ChangeVertex(position, colour) FadeLetter(position, colour)
#endif
)glsl"
#include "engine/graphics/shaders/Canvas.glsl"
