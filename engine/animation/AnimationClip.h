#pragma once

#include "engine/animation/AnimationCurve.h"
#include "engine/objects/Asset.h"

#include <string>
#include <vector>

namespace Engine
{

// A timeline for an object and what is below it: curves that drive fields, and events that call methods.
//
//     {"asset": {"type": "Engine::AnimationClip", "m_length": 0.5,
//         "m_curves": [{"path": "Panel/Title", "type": "Engine::CanvasGroup", "field": "m_alpha",
//                       "curve": {"keys": [{"time": 0, "value": 0}, {"time": 0.5, "value": 1}]}}],
//         "m_events": [{"time": 0.5, "method": "OnShown"}]}}
class AnimationClip : public Asset
{
public:
    struct Curve
    {
        std::string m_path; // Names from the animated object downwards; empty for itself.
        // The component, and its field of numbers or truth: "m_alpha", "scale.x", "m_colour.a", "enabled". Without a
        // type it is the object's "active".
        std::string m_type;
        std::string m_field;
        AnimationCurve m_curve;

        void Visit(Archive& archive);
    };
    // Calls a method on every component of the animated object that has it.
    struct Marker
    {
        float m_time = 0;
        std::string m_method;
        Argument m_argument;

        void Visit(Archive& archive);
    };

    float m_length = 0;
    bool m_loops = false;
    std::vector<Curve> m_curves;
    std::vector<Marker> m_events; // By their times.

    static void Describe(TypeBuilder<AnimationClip>& type);
};

} // namespace Engine
