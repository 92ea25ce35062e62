#include "engine/animation/AnimationCurve.h"

#include "engine/objects/Values.h"

#include <algorithm>

namespace Engine
{

void AnimationCurve::Key::Visit(Archive& archive)
{
    archive.Field("time", m_time);
    archive.Field("value", m_value);
    archive.Field("inSlope", m_inSlope);
    archive.Field("outSlope", m_outSlope);
}

void AnimationCurve::Visit(Archive& archive)
{
    archive.Field("keys", m_keys);
}

float AnimationCurve::Evaluate(float time) const
{
    const auto next = std::ranges::upper_bound(m_keys, time, {}, &Key::m_time);
    if (next == m_keys.begin())
        return m_keys.empty() ? 0 : next->m_value;
    const Key& from = next[-1];
    if (next == m_keys.end())
        return from.m_value;

    const float span = next->m_time - from.m_time;
    const float t = (time - from.m_time) / span;
    const float t2 = t * t;
    const float t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.m_value + (t3 - 2 * t2 + t) * span * from.m_outSlope +
           (3 * t2 - 2 * t3) * next->m_value + (t3 - t2) * span * next->m_inSlope;
}

} // namespace Engine
