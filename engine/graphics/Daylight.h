#pragma once

#include "engine/maths/Vector.h"
#include "engine/objects/Component.h"

namespace Engine
{

// The light of a scene: a sun that shines along the object's forward axis, the sky's light from above and the ground's
// from below, and the haze in which far things fade. The last one enabled counts.
class Daylight : public Component
{
public:
    Colour m_sun{0.7F, 0.67F, 0.6F, 1};
    Colour m_sky{0.3F, 0.36F, 0.45F, 1};
    Colour m_ground{0.25F, 0.2F, 0.15F, 1};
    Colour m_haze{0.8F, 0.9F, 1, 1};
    float m_hazeStart = 100;
    float m_hazeEnd = 400;

    // Shadows fall between these heights, as dark as that.
    float m_shadowStrength = 0.5F;
    float m_shadowBottom = -1;
    float m_shadowTop = 5;

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<Daylight>& type);
};

} // namespace Engine
