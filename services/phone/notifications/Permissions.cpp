/*
 * Keeps the person's answers about permissions and asks with a sheet when there is still something
 * to decide. A first refusal is stored as Denied and a second one as DeniedAndDontAskAgain.
 */
#include "services/phone/notifications/Permissions.h"

#include "services/phone/sheet/Sheet.h"

namespace Phones
{

bool Permissions::HasUserAuthorizedPermission(std::string_view permission) const
{
    return Read(permission) == State::Granted;
}

void Permissions::RequestUserPermission(std::string permission, std::function<void(State)> answer)
{
    const State before = Read(permission);
    // These two are final, so the answer comes at once and without a sheet.
    if (before == State::Granted || before == State::DeniedAndDontAskAgain)
        return answer(before);
    Ask(*this, std::move(permission), std::move(answer)).Forget();
}

Engine::Task<> Permissions::Ask(Permissions& permissions, std::string permission, std::function<void(State)> answer)
{
    Sheet sheet{.m_from = "Permissions", .m_title = "Allow Riro to send you notifications?"};
    sheet.m_buttons = {{"PhoneAllow", "Allow"}, {"PhoneDontAllow", "Don't allow"}};
    const std::string pressed = co_await ShowSheet(std::move(sheet));
    // Read after the sheet has closed, so a state set in the meantime counts. Whatever is pressed
    // other than "Allow" is a refusal.
    const bool isSecondTime = permissions.Read(permission) == State::Denied;
    const State state = pressed == "PhoneAllow" ? State::Granted
                        : isSecondTime          ? State::DeniedAndDontAskAgain
                                                : State::Denied;
    // Stored before answering, so a callback that checks the permission finds the new state.
    permissions.Set(permission, state);
    answer(state);
}

Permissions::State Permissions::Read(std::string_view permission) const
{
    return State(m_answers.Read(permission, int(State::Invalid)));
}

void Permissions::Set(std::string_view permission, State state)
{
    m_answers.Write({{std::string(permission), int(state)}});
}

} // namespace Phones
