#include "packages/orvane/manager/ForceUpgradeHandler.h"

#include "engine/device/OutboundLinks.h"
#include "engine/objects/Values.h"

namespace Orvane
{

namespace
{
const Engine::RegisteredType<ForceUpgradeHandler> s_type;
} // namespace

void ForceUpgradeHandler::Describe(Engine::TypeBuilder<ForceUpgradeHandler>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ForceUpgradeHandler::m_title, &ForceUpgradeHandler::m_body, &ForceUpgradeHandler::m_button,
        &ForceUpgradeHandler::m_url>();
}

Engine::Task<ErrorResponses> ForceUpgradeHandler::ConsumeAsync(Error)
{
    if (!m_alertView)
    {
        m_alertView = std::make_unique<Core::AlertView>(GetGameObject());
        m_alertView->ButtonPressed.Add([this](int) { Engine::OutboundLinks::Current().Opened.Raise(m_url); });
    }
    if (!m_alertView->IsVisible())
        m_alertView->ShowAlways(m_title, m_body, m_button);
    co_return ErrorResponses::Fatal;
}

} // namespace Orvane
