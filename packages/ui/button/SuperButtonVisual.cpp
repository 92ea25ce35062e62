#include "packages/ui/button/SuperButtonVisual.h"

#include "engine/objects/Values.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<SuperButtonVisual> s_visual;
const Engine::RegisteredType<SuperButtonConfig> s_config;
} // namespace

void SuperButtonVisual::Describe(Engine::TypeBuilder<SuperButtonVisual>& type)
{
    type.Base<Core::Poolable>();
    type.Fields<&SuperButtonVisual::m_buttonTypeMask>();
}

void SuperButtonConfig::Describe(Engine::TypeBuilder<SuperButtonConfig>& type)
{
    type.Base<Engine::Asset>();
    type.Fields<&SuperButtonConfig::m_sortedVisuals>();
}

const SuperButtonVisual::Handlers& SuperButtonVisual::GetHandlers()
{
    if (!m_handlers)
        m_handlers = {
            GetGameObject().GetComponentsInChildren<ISuperButtonContentHandler>(true),
            GetGameObject().GetComponentsInChildren<SuperButtonVisualHandler>(true)};
    return *m_handlers;
}

bool SuperButtonVisual::CanShowVisual(int buttonType, const SuperButtonContents& contents)
{
    return (m_buttonTypeMask >> buttonType & 1) != 0 &&
           std::ranges::all_of(
               GetHandlers().m_content,
               [&](const ISuperButtonContentHandler* handler) { return handler->HaveExpectedContent(contents); });
}

void SuperButtonVisual::ApplyContent(const SuperButtonContents& contents)
{
    for (ISuperButtonContentHandler* handler : GetHandlers().m_content)
        handler->ApplyContent(contents);
}

void SuperButtonVisual::OnSelectionStateChanged(int state, int buttonType, bool immediate)
{
    for (SuperButtonVisualHandler* handler : GetHandlers().m_state)
        handler->OnSelectionStateChanged(state, buttonType, immediate);
}

} // namespace UI
