#include "game/interface/GenericMessagePopup.h"

#include "engine/diagnostics/CrashReporter.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/text/Trim.h"
#include "engine/text/Utf16.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Realtime::ErrorCode;
using UI::SuperButtonType::CTA;

namespace
{

const Engine::RegisteredType<GenericMessagePopup> s_popup;

void Write(UI::LocaliseSmartText& line, const std::string& key, const std::string& text)
{
    line.SetEnabled(text.empty()); // It would write the key's text again as the message shows.
    line.SetKey(key);
    if (!text.empty())
        line.TextComponent()->SetText(text);
}

bool IsPlaceLost(ErrorCode error)
{
    return error == ErrorCode::RoomClosed || error == ErrorCode::RoomFull || error == ErrorCode::RoomNotFound ||
           error == ErrorCode::UserNotFoundInRoom;
}

} // namespace

void GenericMessagePopup::OnWake()
{
    m_enter.Collect(GetGameObject(), Flow::TransitionType::Enter, false);
    for (std::size_t i = 0; i < m_links.size(); ++i)
        m_links[i]->m_onClick.Add([this, i] { m_messages.front()->m_context.m_links.at(i).m_open(); });
    m_inputField->m_onValueChanged.Add([this](const std::string&) { OnInputValueChanged(); });
}

void GenericMessagePopup::OnUpdate()
{
    const std::shared_ptr<Message> message = m_messages.empty() ? nullptr : m_messages.front();
    if (message && message->m_context.m_isOver && message->m_context.m_isOver())
        Close(message, true);
}

// ---- Messages ------------------------------------------------------------------------------------------------------

Engine::Task<bool> GenericMessagePopup::ShowAsync(Context context)
{
    const bool isFirst = m_messages.empty() || context.m_staysOnTop;
    auto message = std::make_shared<Message>();
    message->m_context = std::move(context);
    m_messages.insert(isFirst ? m_messages.begin() : m_messages.end(), message);
    if (isFirst)
        ShowFirst();
    else
        TakeInput();
    return message->m_answer.GetTask();
}

Engine::Task<bool> GenericMessagePopup::ShowConnectionIssue(const ConnectionIssue& issue)
{
    const std::string code = std::to_string(int(issue.m_error));
    Context context{"errors.title", "errors.room_service_" + code};
    if (issue.m_error == ErrorCode::NoConnection)
        context = {"OFFLINE_HEADER", "errors.tryagain"};
    else if (issue.m_isReturn && IsPlaceLost(issue.m_error))
        context = {"errors.away_title", "errors.away_text"};
    else if (issue.m_error == ErrorCode::RoomAlreadyJoined)
        context = {"errors.other_phone_title", "errors.other_phone_text"};
    context.m_footerText = Localisation::LocalisedValue{"core.error_code", {code}}.ToString(
        *Localisation::LocalisationManager::Instance());
    context.m_debugMessageText = issue.m_debugMessage;
    context.m_isOver = issue.m_isOver;
    if (issue.m_canRetry)
        context.m_buttons.push_back({"errors.retry", true, CTA});
    if (issue.m_canCancel)
        context.m_buttons.push_back({"errors.cancel"});
    return ShowAsync(std::move(context));
}

void GenericMessagePopup::ShowFirst()
{
    const Context& context = m_messages.front()->m_context;
    Engine::CrashReporter::Current().Log(Engine::Format(
        "[GenericMessagePopup] OnShow. Header: '{0}', Message: '{1}' Footer: '{2}' Debug: '{3}'", context.m_headerKey,
        context.m_messageKey, context.m_footerText, context.m_debugMessageText));
    Write(*m_header, context.m_headerKey, context.m_headerText);
    Write(*m_message, context.m_messageKey, context.m_messageText);
    m_message->GetGameObject().SetActive(!context.m_messageKey.empty());
    m_footer->SetText(context.m_footerText);
    m_footer->GetGameObject().SetActive(!context.m_footerText.empty());
    ShowLinks(context.m_links);
    ShowButtons(context.m_buttons);
    m_inputField->GetGameObject().SetActive(context.m_inputField.has_value());
    if (context.m_inputField)
    {
        m_inputField->SetCharacterLimit(context.m_inputField->m_maxCharacters);
        m_inputField->SetText(context.m_inputField->m_inputDefaultText);
        OnInputValueChanged();
    }
    FitCard(context);

    m_canvas->GetGameObject().SetActive(true);
    m_enter.Init();
    m_enter.Execute(true);
    TakeInput();
}

void GenericMessagePopup::FitCard(const Context& context)
{
    constexpr float Height = 430; // Of a question without more.
    constexpr float TextHeight = 220;
    constexpr float LinksHeight = 230;

    const bool isPlain = context.m_messageKey.empty() && context.m_footerText.empty() && !context.m_inputField;
    m_card->SetSizeDelta(
        {m_card->SizeDelta().x, Height + (isPlain ? 0 : TextHeight) + (context.m_links.empty() ? 0 : LinksHeight)});
}

// Also while whoever asks, or waits for their turn, keeps everything else from being pressed.
void GenericMessagePopup::TakeInput()
{
    const Context& context = m_messages.front()->m_context;
    m_inputScope.reset();
    m_inputScope.emplace(true, "GMP " + context.m_footerText + " " + context.m_debugMessageText);
}

void GenericMessagePopup::Close(const std::shared_ptr<Message>& message, bool success)
{
    if (std::ranges::count(m_messages, message) == 0)
        return;
    m_inputText = TypedText();
    std::erase(m_messages, message);
    if (m_messages.empty())
    {
        m_canvas->GetGameObject().SetActive(false);
        m_inputScope.reset();
    }
    else
        ShowFirst();
    message->m_answer.SetResult(success);
}

// ---- Buttons -------------------------------------------------------------------------------------------------------

void GenericMessagePopup::ShowLinks(const std::vector<LinkContext>& links)
{
    m_linkContainer->SetActive(!links.empty());
    for (std::size_t i = 0; i < links.size(); ++i)
        m_links.at(i)->SetContent(SuperButtonLocalisedTextContent(links[i].m_key));
}

void GenericMessagePopup::ShowButtons(const std::vector<ButtonContext>& buttons)
{
    while (m_buttons.size() < buttons.size())
        AddButton();
    for (std::size_t i = 0; i < m_buttons.size(); ++i)
    {
        m_buttons[i]->GetGameObject().SetActive(i < buttons.size());
        m_buttons[i]->SetInteractable(true);
        if (i >= buttons.size())
            continue;
        m_buttons[i]->SetContent(SuperButtonLocalisedTextContent(buttons[i].m_key));
        m_buttons[i]->SetButtonType(buttons.size() == 1 ? CTA : buttons[i].m_type);
    }
}

void GenericMessagePopup::AddButton()
{
    RIROSuperButton& button = Engine::Instantiate(*m_buttonTemplate, m_buttonContainer.Get());
    button.SetName(Engine::Format("MessageButton{0}", m_buttons.size() + 1));
    button.m_onClick.Add([this, index = m_buttons.size()] { Press(index).Forget(); });
    m_buttons.push_back(&button);
}

Engine::Task<> GenericMessagePopup::Press(std::size_t index)
{
    if (!IsShowing()) // Another finger was quicker.
        co_return;
    const std::shared_ptr<Message> message = m_messages.front();
    const ButtonContext& button = message->m_context.m_buttons.at(index);
    ButtonResult result{button.m_success};
    if (button.m_onPressedAsync)
    {
        result = co_await button.m_onPressedAsync();
    }
    Core::Log::Info(
        LogID::UI, "[GenericMessagePopup] Button pressed {0} close: {1} successful: {2}", button.m_key,
        result.m_closePopup, result.m_success);
    if (result.m_closePopup)
        Close(message, result.m_success);
}

void GenericMessagePopup::GoBack()
{
    const std::vector<ButtonContext>& buttons = m_messages.front()->m_context.m_buttons;
    const auto no =
        buttons.size() == 1 ? buttons.begin() : std::ranges::find(buttons, false, &ButtonContext::m_success);
    const auto index = std::size_t(no - buttons.begin());
    if (no != buttons.end() && m_buttons[index]->IsInteractable())
        Press(index).Forget();
}

// ---- Input ---------------------------------------------------------------------------------------------------------

std::string GenericMessagePopup::TypedText() const
{
    const auto& field = m_messages.front()->m_context.m_inputField;
    const std::string& text = m_inputField->GetText();
    return std::string(field && field->m_autoTrim ? Engine::Trim(text) : text);
}

void GenericMessagePopup::OnInputValueChanged()
{
    if (!IsShowing() || !m_messages.front()->m_context.m_inputField)
        return;
    const InputFieldContext& field = *m_messages.front()->m_context.m_inputField;
    const std::string text = TypedText();
    const bool isValid = Engine::Utf16Length(text) >= std::size_t(field.m_minCharacters) &&
                         (!field.m_validation || field.m_validation(text));
    for (RIROSuperButton* button : m_buttons)
        button->SetInteractable(isValid);
}

// ---- Data ----------------------------------------------------------------------------------------------------------

void GenericMessagePopup::Describe(Engine::TypeBuilder<GenericMessagePopup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &GenericMessagePopup::m_canvas, &GenericMessagePopup::m_header, &GenericMessagePopup::m_message,
        &GenericMessagePopup::m_footer, &GenericMessagePopup::m_inputField, &GenericMessagePopup::m_card,
        &GenericMessagePopup::m_linkContainer, &GenericMessagePopup::m_links, &GenericMessagePopup::m_buttonContainer,
        &GenericMessagePopup::m_buttonTemplate>();
}

} // namespace Game
