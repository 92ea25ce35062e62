#pragma once

#include "game/interface/RIROPopup.h"
#include "packages/treeflowmanager/behaviours/FlowStateBehaviour.h"
#include "packages/treeflowmanager/behaviours/StateHandlers.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// The popup that all states share whose own screens are still being made. Its template has this beside a window.
class OpensSoonPopup : public RIROPopup
{
public:
    Engine::Ref<UI::LocaliseSmartText> m_title;

    static void Describe(Engine::TypeBuilder<OpensSoonPopup>& type);
};

class OpensSoonBehaviour : public Flow::FlowStateBehaviour
{
public:
    Engine::Ref<OpensSoonPopup> m_popup; // The template.
    std::string m_title;                 // The key of what opens soon.

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override { return m_handlers.OnEnter(context); }
    Engine::Task<> OnExit(Flow::FlowContext& context) override { return m_handlers.OnExit(context); }
    Engine::Task<> OnPop(Flow::FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<OpensSoonBehaviour>& type);

private:
    Flow::StateHandlers m_handlers;
    Engine::Ref<OpensSoonPopup> m_shown;
};

} // namespace Game
