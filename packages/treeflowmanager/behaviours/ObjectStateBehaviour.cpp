#include "packages/treeflowmanager/behaviours/ObjectStateBehaviour.h"

#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "packages/treeflowmanager/behaviours/SceneStateBehaviour.h"
#include "packages/treeflowmanager/flow/FlowState.h"
#include "packages/treeflowmanager/flow/LogID.h"

namespace Flow
{

namespace
{

const Engine::RegisteredType<ObjectStateBehaviour> s_object;

// The object that a path names among others; none without one. Several may share a name.
const Engine::GameObject* Find(std::span<Engine::Transform* const> objects, std::string_view path)
{
    const std::size_t end = std::min(path.find('/'), path.size());
    for (const Engine::Transform* object : objects)
    {
        if (object->Name() != path.substr(0, end))
            continue;
        if (end == path.size())
            return &object->GetGameObject();
        if (const Engine::GameObject* found = Find(object->Children(), path.substr(end + 1)))
            return found;
    }
    return nullptr;
}

} // namespace

Engine::Task<> ObjectStateBehaviour::OnPush(FlowContext& context)
{
    m_handlers.Clear();
    const auto* parent = Owner().GetBehaviourInParent<SceneStateBehaviour>();
    const Engine::Scene* scene = parent ? parent->Scene() : nullptr;
    if (const Engine::GameObject* object = scene ? Find(scene->Roots(), m_objectPath) : nullptr)
        m_handlers.Add(*object);
    else
        Core::Log::Warning(
            LogID::FLOW_SYSTEM, "State '{0}' expects object '{1}' in '{2}' but not found!", Owner().Name(),
            m_objectPath, scene ? scene->Path() : std::string("[none]"));
    return m_handlers.OnPush(context);
}

Engine::Task<> ObjectStateBehaviour::OnPop(FlowContext& context)
{
    StateHandlers handlers = std::move(m_handlers);
    m_handlers.Clear();
    co_await handlers.OnPop(context);
}

float ObjectStateBehaviour::LoadingProgress() const
{
    const int count = m_handlers.ProgressCount();
    return count > 0 ? m_handlers.ProgressSum() / float(count) : 0;
}

void ObjectStateBehaviour::Describe(Engine::TypeBuilder<ObjectStateBehaviour>& type)
{
    type.Base<FlowStateBehaviour>();
    type.Fields<&ObjectStateBehaviour::m_objectPath>();
}

} // namespace Flow
