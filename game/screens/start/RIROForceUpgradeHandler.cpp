/*
 * Answers a forced-upgrade error with Fatal and, the first time, puts up a message whose one
 * button opens the store link and leaves the message where it is.
 */
#include "game/screens/start/RIROForceUpgradeHandler.h"

#include "engine/diagnostics/CrashReporter.h"
#include "game/utils/Links.h"
#include "game/utils/LocalPlayer.h"
#include "packages/core/links/Links.h"

namespace Game
{

using Orvane::ErrorResponses;
using ButtonResult = GenericMessagePopup::ButtonResult;

// Nobody waits for the player, who can only leave.
Engine::Task<ErrorResponses> RIROForceUpgradeHandler::ConsumeAsync(Orvane::Error /*error*/)
{
    // The former value decides: the first error finds false and goes on to the message, a second
    // finds true and adds no other popup.
    if (std::exchange(m_hasError, true))
        co_return ErrorResponses::Fatal;
    Engine::CrashReporter::Current().Log("Forced upgrade");
    GenericMessagePopup::Context message{"force_upgrade.title", "force_upgrade.body"};
    message.m_staysOnTop = true;
    GenericMessagePopup::ButtonContext update{"force_upgrade.button"};
    update.m_type = UI::SuperButtonType::CTA;
    update.m_onPressedAsync = [player = m_player]
    {
        Utils::OpenURL(Core::Links::RateGame(), player->Id());
        return Engine::CompletedTask(ButtonResult{.m_success = false, .m_closePopup = false});
    };
    message.m_buttons.push_back(std::move(update));
    m_messages->ShowAsync(std::move(message)).Forget();
    co_return ErrorResponses::Fatal;
}

} // namespace Game
