#include "game/screens/flow/EnableInputScope.h"

#include "engine/objects/Values.h"
#include "game/screens/flow/InputManager.h"
#include "game/screens/flow/RIRODarkenator.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<EnableInputScopeToggle> s_toggle;
const Engine::ApplicationState<std::vector<const EnableInputScope*>> s_scopes; // The oldest first.

} // namespace

EnableInputScope::EnableInputScope(
    bool enableInput, std::string_view message, bool showLoadingSpinner, float delayBeforeShowingSpinner)
    : m_enabled(enableInput),
      m_showLoadingSpinner(showLoadingSpinner),
      m_delayBeforeShowingSpinner(delayBeforeShowingSpinner)
{
    s_scopes->push_back(this);
    Apply();
    Core::Log::Info(
        LogID::UI, "Enable scope triggered enabled: {0} show spinner: {1} message: {2}", enableInput,
        showLoadingSpinner, message);
}

EnableInputScope::~EnableInputScope()
{
    std::erase(*s_scopes, this);
    Apply();
}

bool EnableInputScope::EvaluateCurrentInputState()
{
    return s_scopes->empty() || s_scopes->back()->m_enabled;
}

void EnableInputScope::Apply()
{
    const EnableInputScope* newest = s_scopes->empty() ? nullptr : s_scopes->back();
    if (InputManager::Exists())
        InputManager::Instance()->EnableInput(EvaluateCurrentInputState());
    if (RIRODarkenator::Exists())
        RIRODarkenator::Instance()->Enable(
            newest && newest->m_showLoadingSpinner, newest ? newest->m_delayBeforeShowingSpinner : 0);
}

void EnableInputScopeToggle::Describe(Engine::TypeBuilder<EnableInputScopeToggle>& type)
{
    type.Base<Engine::Component>();
    type.Field<&EnableInputScopeToggle::m_inputMessage>("m_inputMessage");
    type.Field<&EnableInputScopeToggle::m_enableInput>("m_enableInput");
}

} // namespace Game
