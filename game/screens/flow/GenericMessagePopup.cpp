#include "game/screens/flow/GenericMessagePopup.h"

#include "engine/async/FrameLoop.h"
#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "game/screens/flow/EnableInputScope.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Realtime::ErrorCode;
using UI::SuperButtonType::CTA;

namespace
{
const Engine::RegisteredType<GenericMessageButton> s_button;
const Engine::RegisteredType<GenericMessagePopup> s_popup;
} // namespace

Engine::Task<bool> GenericMessagePopup::ShowAsync(Context context)
{
    while (m_isShowing)
        co_await Engine::NextFrame();
    m_isShowing = true;
    Show(context);
    // Also while whoever asks keeps everything else from being pressed.
    const EnableInputScope input(true, "GMP " + context.m_footerText);
    while (!m_isDone)
        co_await Engine::NextFrame();
    m_canvas->GetGameObject().SetActive(false);
    m_isShowing = false;
    co_return m_successful;
}

Engine::Task<bool> GenericMessagePopup::ShowConnectionIssue(ErrorCode error, bool canRetry)
{
    const bool isOffline = error == ErrorCode::NoConnection;
    const std::string code = std::to_string(int(error));
    Context context{
        isOffline ? "OFFLINE_HEADER" : "errors.title",
        isOffline ? "errors.tryagain" : "errors.room_service_" + code,
        Localisation::LocalisedValue{"core.error_code", {code}}.ToString(
            *Localisation::LocalisationManager::Instance()),
        {}};
    if (canRetry)
        context.m_buttons.push_back({"errors.retry", true, CTA});
    context.m_buttons.push_back({"errors.cancel"});
    return ShowAsync(std::move(context));
}

void GenericMessagePopup::Show(const Context& context)
{
    Engine::CrashReporter::Current().Log(Engine::Format(
        "[GenericMessagePopup] OnShow. Header: '{0}', Message: '{1}' Footer: '{2}'", context.m_headerKey,
        context.m_messageKey, context.m_footerText));
    m_isDone = false;
    m_header->SetKey(context.m_headerKey);
    m_message->SetKey(context.m_messageKey);
    m_footer->SetText(context.m_footerText);
    m_answers.clear();
    while (m_buttons.size() < context.m_buttons.size())
        AddButton();
    for (std::size_t i = 0; i < m_buttons.size(); ++i)
    {
        m_buttons[i]->GetGameObject().SetActive(i < context.m_buttons.size());
        if (i >= context.m_buttons.size())
            continue;
        m_buttons[i]->m_label->SetKey(context.m_buttons[i].m_key);
        m_buttons[i]->m_button->SetButtonType(context.m_buttons[i].m_type);
        m_answers.push_back(context.m_buttons[i].m_success);
    }
    m_canvas->GetGameObject().SetActive(true);
}

void GenericMessagePopup::AddButton()
{
    GenericMessageButton& button = Engine::Instantiate(*m_buttonTemplate, m_buttonContainer.Get());
    button.SetName(Engine::Format("MessageButton{0}", m_buttons.size() + 1));
    button.m_button->m_onClick.Add([this, index = m_buttons.size()] { Press(index); });
    m_buttons.push_back(&button);
}

void GenericMessagePopup::Press(std::size_t index)
{
    m_successful = m_answers.at(index);
    m_isDone = true;
    Core::Log::Info(
        LogID::UI, "[GenericMessagePopup] Button pressed {0} close: {1} successful: {2}",
        m_buttons[index]->m_label->Key(), true, m_successful);
}

void GenericMessageButton::Describe(Engine::TypeBuilder<GenericMessageButton>& type)
{
    type.Base<Engine::Component>();
    type.Field<&GenericMessageButton::m_button>("m_button");
    type.Field<&GenericMessageButton::m_label>("m_label");
}

void GenericMessagePopup::Describe(Engine::TypeBuilder<GenericMessagePopup>& type)
{
    type.Base<Engine::Component>();
    type.Field<&GenericMessagePopup::m_canvas>("m_canvas");
    type.Field<&GenericMessagePopup::m_header>("m_header");
    type.Field<&GenericMessagePopup::m_message>("m_message");
    type.Field<&GenericMessagePopup::m_footer>("m_footer");
    type.Field<&GenericMessagePopup::m_buttonContainer>("m_buttonContainer");
    type.Field<&GenericMessagePopup::m_buttonTemplate>("m_buttonTemplate");
}

} // namespace Game
