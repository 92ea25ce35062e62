#include "game/interface/OpensSoonBehaviour.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<OpensSoonPopup> s_popup;
const Engine::RegisteredType<OpensSoonBehaviour> s_behaviour;
} // namespace

Engine::Task<> OpensSoonBehaviour::OnPush(Flow::FlowContext& context)
{
    m_shown = &Engine::Instantiate(*m_popup);
    m_shown->m_title->SetKey(m_title);
    m_handlers.Clear();
    m_handlers.Add(m_shown->GetGameObject());
    return m_handlers.OnPush(context);
}

Engine::Task<> OpensSoonBehaviour::OnPop(Flow::FlowContext& context)
{
    co_await m_handlers.OnPop(context);
    m_handlers.Clear();
    if (m_shown)
        Engine::Destroy(&m_shown->GetGameObject());
}

void OpensSoonPopup::Describe(Engine::TypeBuilder<OpensSoonPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&OpensSoonPopup::m_title>();
}

void OpensSoonBehaviour::Describe(Engine::TypeBuilder<OpensSoonBehaviour>& type)
{
    type.Base<Flow::FlowStateBehaviour>();
    type.Fields<&OpensSoonBehaviour::m_popup, &OpensSoonBehaviour::m_title>();
}

} // namespace Game
