#pragma once

#include "engine/objects/Type.h"

#include <vector>

namespace Engine
{

// A value over time, drawn through keys. Between two keys it runs smoothly, leaving one and reaching the other by their
// slopes; before the first and behind the last it keeps theirs.
class AnimationCurve
{
public:
    struct Key
    {
        float m_time = 0;
        float m_value = 0;
        float m_inSlope = 0;
        float m_outSlope = 0;

        void Visit(Archive& archive);
    };

    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<Key> keys) : m_keys(keys) {}

    // By their times. An empty curve is 0 everywhere.
    std::vector<Key> m_keys;

    float Evaluate(float time) const;
    float StartTime() const { return m_keys.empty() ? 0 : m_keys.front().m_time; }
    float EndTime() const { return m_keys.empty() ? 0 : m_keys.back().m_time; }

    void Visit(Archive& archive);
};

} // namespace Engine
