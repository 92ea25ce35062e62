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
    type.Field<&Daylight::m_sun>("m_sun");
    type.Field<&Daylight::m_sky>("m_sky");
    type.Field<&Daylight::m_ground>("m_ground");
    type.Field<&Daylight::m_haze>("m_haze");
    type.Field<&Daylight::m_hazeStart>("m_hazeStart");
    type.Field<&Daylight::m_hazeEnd>("m_hazeEnd");
    type.Field<&Daylight::m_shadowStrength>("m_shadowStrength");
    type.Field<&Daylight::m_shadowBottom>("m_shadowBottom");
    type.Field<&Daylight::m_shadowTop>("m_shadowTop");
}

} // namespace Engine
