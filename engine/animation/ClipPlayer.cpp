/*
 * Plays an animation clip by writing its curves' values straight into the fields of components on
 * or below a root object. Start looks up once where the curves go and keeps the results in the
 * order of the curves. Advance moves the time on, has Sample write the values, and then calls the
 * methods named by the markers that were passed. m_time grows without wrapping, and m_calledUntil
 * remembers how far the markers have been dealt with.
 */
#include "engine/animation/ClipPlayer.h"

#include "engine/diagnostics/Console.h"
#include "engine/objects/GameObject.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/text/Format.h"

#include <algorithm>

namespace Engine
{

namespace
{

// Walks through an object's fields to the number or truth that a path names: "m_colours.normal.r".
class FieldFinder : public Archive
{
public:
    // Keeps views into the path, so its text must outlive the finder. Each part that fits is cut
    // off the front of m_rest; when nothing is left, the value at hand is the one sought.
    explicit FieldFinder(std::string_view path) : m_rest(path) {}

    float* m_number = nullptr;
    bool* m_truth = nullptr;

    bool IsReading() const override { return false; }
    void Value(bool& value) override
    {
        if (m_rest.empty())
            m_truth = &value;
    }
    void Value(float& value) override
    {
        if (m_rest.empty())
            m_number = &value;
    }
    void Value(std::int64_t&) override {}
    void Value(double&) override {}
    void Value(std::string&) override {}
    void Value(Ref<Object>&, const Type&) override {}
    std::size_t ListSize(std::size_t size) override { return size; }

    // The parts of a vector or colour have letters.
    void BeginItem(std::size_t index) override
    {
        // A rest of "g" fits item 1, becomes empty and lets the value inside be taken. Otherwise
        // it becomes "?", also when it was empty, so that a path to a whole vector doesn't pick
        // one of its numbers.
        constexpr std::string_view Names[] = {"xr", "yg", "zb", "wa"};
        m_outside.push_back(m_rest);
        const bool isNamed = index < 4 && m_rest.size() == 1 && Names[index].find(m_rest[0]) != std::string_view::npos;
        m_rest = isNamed ? std::string_view() : "?";
    }
    bool EndItem() override { return EndField(); }

    bool BeginField(std::string_view name) override
    {
        const std::size_t end = std::min(m_rest.find('.'), m_rest.size());
        if (m_rest.substr(0, end) != name)
            return false;
        m_outside.push_back(m_rest);
        m_rest.remove_prefix(std::min(end + 1, m_rest.size()));
        return true;
    }
    bool EndField() override
    {
        m_rest = m_outside.back();
        m_outside.pop_back();
        return true;
    }
    void Fail(std::string_view reason) const override { throw std::logic_error(std::string(reason)); }

private:
    std::string_view m_rest;
    std::vector<std::string_view> m_outside;
};

// "Arm/Hand" finds the child Arm and then looks for "Hand" below it; the empty path is the object
// itself. Of children with the same name only the first is followed, even if the rest exists only
// below another.
GameObject* FindBelow(GameObject& root, std::string_view path)
{
    if (path.empty())
        return &root;
    const std::size_t end = std::min(path.find('/'), path.size());
    for (Transform* child : root.GetTransform().Children())
        if (child->Name() == path.substr(0, end))
            return FindBelow(child->GetGameObject(), path.substr(std::min(end + 1, path.size())));
    return nullptr;
}

} // namespace

// ---- Targets -------------------------------------------------------------------------------------------------------

ClipPlayer::Target ClipPlayer::FindTarget(GameObject& root, const AnimationClip::Curve& curve) const
{
    GameObject* object = FindBelow(root, curve.m_path);
    if (object && curve.m_type.empty() && curve.m_field == "active")
        return {object, Target::Kind::Active};
    const Type* type = Type::Find(curve.m_type);
    if (object && type)
    {
        for (Component* component : object->Components())
        {
            if (!component->GetType().IsA(*type))
                continue;
            if (curve.m_field == "enabled")
                return {component, Target::Kind::Enabled};
            FieldFinder finder(curve.m_field);
            component->GetType().VisitFields(finder, dynamic_cast<void*>(component));
            if (finder.m_number)
                return {component, Target::Kind::Number, finder.m_number};
            if (finder.m_truth)
                return {component, Target::Kind::Truth, finder.m_truth};
        }
    }
    Console::Current().Write(
        MessageType::Warning,
        Format("{0} finds no {1} {2} at '{3}'", m_clip->Name(), curve.m_type, curve.m_field, curve.m_path), &root);
    // A target without an object keeps the place, so that targets and curves still match by index;
    // Sample passes over it.
    return {nullptr, Target::Kind::Number};
}

// Enabled and Active report no change, and Sample relies on that: it casts the object of a changed
// target to Component, but that of an Active target is a GameObject.
bool ClipPlayer::Target::Set(float value) const
{
    const bool isTrue = value > 0.5F;
    switch (m_kind)
    {
    case Kind::Number:
        return std::exchange(*static_cast<float*>(m_field), value) != value;
    case Kind::Truth:
        return std::exchange(*static_cast<bool*>(m_field), isTrue) != isTrue;
    case Kind::Enabled:
        static_cast<Component*>(m_object.Get())->SetEnabled(isTrue);
        return false;
    default:
        static_cast<GameObject*>(m_object.Get())->SetActive(isTrue);
        return false;
    }
}

// ---- Playing -------------------------------------------------------------------------------------------------------

void ClipPlayer::Start(GameObject& root, AnimationClip* clip)
{
    m_time = 0;
    // This lies before the start, so that the first Advance also calls a marker at 0.
    m_calledUntil = -1;
    if (m_root.Get() == &root && m_clip.Get() == clip)
        return;
    m_root = &root;
    m_clip = clip;
    m_targets.clear();
    if (clip)
        for (const AnimationClip::Curve& curve : clip->m_curves)
            m_targets.push_back(FindTarget(root, curve));
}

float ClipPlayer::NormalisedTime() const
{
    return m_clip && m_clip->m_length > 0 ? m_time / m_clip->m_length : 1;
}

// Markers that are jumped over are not called, nor is one exactly at the new time. The fields
// follow with the next Sample or Advance.
void ClipPlayer::SetNormalisedTime(float time)
{
    m_time = m_calledUntil = m_clip ? time * m_clip->m_length : 0;
}

float ClipPlayer::ClipTime() const
{
    return m_clip->m_loops && m_clip->m_length > 0 ? std::fmod(m_time, m_clip->m_length) : m_time;
}

void ClipPlayer::Sample()
{
    if (!m_clip)
        return;
    const float time = ClipTime();
    Component* changed = nullptr; // Told once for neighbouring curves.
    // If targets on A, A and B change, A is told when B comes up, and the closing call with
    // nullptr tells B. In the order A, B, A it is told twice.
    const auto tell = [&](Component* next)
    {
        if (changed && changed != next)
            changed->OnAnimationApplied();
        changed = next;
    };
    for (std::size_t i = 0; i < m_targets.size(); ++i)
    {
        const Target& target = m_targets[i];
        if (target.m_object && target.Set(m_clip->m_curves[i].m_curve.Evaluate(time)))
            tell(static_cast<Component*>(target.m_object.Get()));
    }
    tell(nullptr);
}

void ClipPlayer::Advance(float seconds)
{
    if (!m_clip || !m_root)
        return;
    m_time += seconds;
    Sample();
    // Set before the markers are called: a called method may start a clip or set the time, and
    // what it leaves here must stand.
    const float from = std::exchange(m_calledUntil, m_time);
    const float to = m_time;
    // With a length of 2, going from 1.5 to 2.5 makes two rounds: markers after 1.5 up to 2, then
    // after -0.5 up to 0.5, which includes one at 0. A clip that doesn't loop has a single round.
    const float length = m_clip->m_loops && m_clip->m_length > 0 ? m_clip->m_length : std::numeric_limits<float>::max();
    for (float round = std::floor(std::max(from, 0.0F) / length); round <= std::floor(to / length); ++round)
        CallEvents(from - round * length, std::min(to - round * length, length));
}

// Those behind the first time and up to the second.
void ClipPlayer::CallEvents(float from, float to)
{
    const Ref<AnimationClip> clip = m_clip;
    for (std::size_t i = 0; m_clip == clip && clip && m_root && i < clip->m_events.size(); ++i)
    {
        const AnimationClip::Marker& marker = clip->m_events[i];
        if (marker.m_time <= from || marker.m_time > to)
            continue;
        // A copy, since a called method may add or remove components during the loop.
        const std::vector<Ref<Component>> components(m_root->Components().begin(), m_root->Components().end());
        for (const Ref<Component>& component : components)
            if (component)
                Type::Invoke(*component, marker.m_method, marker.m_argument);
    }
}

} // namespace Engine
