#include "engine/graphics/Daylight.h"

#include "engine/graphics/Drawn.h"
#include "engine/objects/Values.h"

namespace Engine
{

namespace
{
const RegisteredType<Daylight> s_daylight;
} // namespace

void Daylight::OnEnable()
{
    Drawn::Current().m_daylights.push_back(this);
}

void Daylight::OnDisable()
{
    std::erase(Drawn::Current().m_daylights, this);
}

void Daylight::Describe(TypeBuilder<Daylight>& type)
{
    type.Base<Component>();
    type.Fields<
        &Daylight::m_sun, &Daylight::m_sky, &Daylight::m_ground, &Daylight::m_haze, &Daylight::m_hazeStart,
        &Daylight::m_hazeEnd, &Daylight::m_shadowStrength, &Daylight::m_shadowBottom, &Daylight::m_shadowTop>();
}

} // namespace Engine
