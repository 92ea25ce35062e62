#include "game/screens/flow/RIROPopup.h"

#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RIROPopup> s_type;
} // namespace

Engine::Task<> RIROPopup::OnPush(Flow::FlowContext& context)
{
    m_flow = &dynamic_cast<RIROFlowManager&>(context.Manager());
    co_return;
}

void RIROPopup::ClosePopup()
{
    m_flow->ReliableTrigger("Back");
}

void RIROPopup::Describe(Engine::TypeBuilder<RIROPopup>& type)
{
    type.Base<Engine::Component>();
    type.Method<&RIROPopup::ClosePopup>("ClosePopup");
}

} // namespace Game
