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

void AnimationClip::Curve::Describe(TypeBuilder<Curve>& type)
{
    type.Field<&Curve::m_path>("path");
    type.Field<&Curve::m_type>("type");
    type.Field<&Curve::m_field>("field");
    type.Field<&Curve::m_curve>("curve");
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
    type.Field<&AnimationClip::m_length>("m_length");
    type.Field<&AnimationClip::m_loops>("m_loops");
    type.Field<&AnimationClip::m_curves>("m_curves");
    type.Field<&AnimationClip::m_events>("m_events");
}

} // namespace Engine
