#include "engine/animation/AnimationClip.h"

#include "engine/objects/BoundEvent.h"
#include "engine/objects/Values.h"

namespace Engine
{

namespace
{

const RegisteredType<AnimationClip> s_type;

template<class T>
void VisitField(Archive& archive, std::string_view name, T& value)
{
    if (!archive.BeginField(name))
        return;
    VisitValue(archive, value);
    archive.EndField();
}

} // namespace

void AnimationClip::Curve::Visit(Archive& archive)
{
    archive.Field("path", m_path);
    archive.Field("type", m_type);
    archive.Field("field", m_field);
    archive.Field("curve", m_curve);
}

void AnimationClip::Marker::Visit(Archive& archive)
{
    VisitField(archive, "time", m_time);
    VisitField(archive, "method", m_method);
    VisitArgument(archive, m_argument);
}

void AnimationClip::Describe(TypeBuilder<AnimationClip>& type)
{
    type.Base<Asset>();
    type.Fields<
        &AnimationClip::m_length, &AnimationClip::m_loops, &AnimationClip::m_curves, &AnimationClip::m_events>();
}

} // namespace Engine
