#include "game/interface/EnableInputScope.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<EnableInputScopeToggle> s_toggle;

struct OpenScopes
{
    std::vector<const EnableInputScope*> m_scopes; // The oldest first.
    Engine::Event<> m_onChanged;
};
const Engine::ApplicationState<OpenScopes> s_open;

} // namespace

EnableInputScope::EnableInputScope(
    bool enableInput, std::string_view message, bool showLoadingSpinner, float delayBeforeShowingSpinner)
    : m_enabled(enableInput),
      m_showLoadingSpinner(showLoadingSpinner),
      m_delayBeforeShowingSpinner(delayBeforeShowingSpinner)
{
    s_open->m_scopes.push_back(this);
    OnChanged().Raise();
    Core::Log::Info(
        LogID::UI, "Enable scope triggered enabled: {0} show spinner: {1} message: {2}", enableInput,
        showLoadingSpinner, message);
}

EnableInputScope::~EnableInputScope()
{
    std::erase(s_open->m_scopes, this);
    OnChanged().Raise();
}

bool EnableInputScope::EvaluateCurrentInputState()
{
    return !Newest() || Newest()->m_enabled;
}

const EnableInputScope* EnableInputScope::Newest()
{
    return s_open->m_scopes.empty() ? nullptr : s_open->m_scopes.back();
}

Engine::Event<>& EnableInputScope::OnChanged()
{
    return s_open->m_onChanged;
}

void EnableInputScopeToggle::Describe(Engine::TypeBuilder<EnableInputScopeToggle>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&EnableInputScopeToggle::m_inputMessage, &EnableInputScopeToggle::m_enableInput>();
}

} // namespace Game
