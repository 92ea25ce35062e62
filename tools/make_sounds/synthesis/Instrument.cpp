/*
 * Tells the engine which fields layers and instruments have, so that it can read them from
 * recipes. A layer lists its own by name, while an instrument names its base and its list of
 * layers.
 */
#include "tools/make_sounds/synthesis/Instrument.h"

#include "engine/objects/Values.h"

namespace Tools
{

namespace
{
const Engine::RegisteredType<Instrument> s_instrument;
} // namespace

void Layer::Visit(Engine::Archive& archive)
{
    // These names are plain strings: renaming a member doesn't change them, and a changed string
    // no longer fits recipes that use the old one.
    archive.Field("m_wave", m_wave);
    archive.Field("m_level", m_level);
    archive.Field("m_ratio", m_ratio);
    archive.Field("m_delay", m_delay);
    archive.Field("m_attack", m_attack);
    archive.Field("m_decay", m_decay);
    archive.Field("m_release", m_release);
    archive.Field("m_bend", m_bend);
    archive.Field("m_bendTime", m_bendTime);
    archive.Field("m_vibrato", m_vibrato);
    archive.Field("m_vibratoRate", m_vibratoRate);
    archive.Field("m_filter", m_filter);
    archive.Field("m_cutoff", m_cutoff);
    archive.Field("m_cutoffEnd", m_cutoffEnd);
    archive.Field("m_cutoffTime", m_cutoffTime);
    archive.Field("m_resonance", m_resonance);
}

void Instrument::Describe(Engine::TypeBuilder<Instrument>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&Instrument::m_layers>();
}

} // namespace Tools
