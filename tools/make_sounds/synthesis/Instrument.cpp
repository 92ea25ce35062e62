#include "tools/make_sounds/synthesis/Instrument.h"

#include "engine/objects/Values.h"

namespace Tools
{

namespace
{
const Engine::RegisteredType<Instrument> s_instrument;
} // namespace

void Layer::Describe(Engine::TypeBuilder<Layer>& type)
{
    type.Field<&Layer::m_wave>("m_wave");
    type.Field<&Layer::m_level>("m_level");
    type.Field<&Layer::m_ratio>("m_ratio");
    type.Field<&Layer::m_delay>("m_delay");
    type.Field<&Layer::m_attack>("m_attack");
    type.Field<&Layer::m_decay>("m_decay");
    type.Field<&Layer::m_release>("m_release");
    type.Field<&Layer::m_bend>("m_bend");
    type.Field<&Layer::m_bendTime>("m_bendTime");
    type.Field<&Layer::m_vibrato>("m_vibrato");
    type.Field<&Layer::m_vibratoRate>("m_vibratoRate");
    type.Field<&Layer::m_filter>("m_filter");
    type.Field<&Layer::m_cutoff>("m_cutoff");
    type.Field<&Layer::m_cutoffEnd>("m_cutoffEnd");
    type.Field<&Layer::m_cutoffTime>("m_cutoffTime");
    type.Field<&Layer::m_resonance>("m_resonance");
}

void Instrument::Describe(Engine::TypeBuilder<Instrument>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&Instrument::m_layers>("m_layers");
}

} // namespace Tools
