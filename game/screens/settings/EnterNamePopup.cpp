#include "game/screens/settings/EnterNamePopup.h"

#include "engine/objects/Values.h"
#include "engine/text/Trim.h"
#include "engine/text/Utf16.h"
#include "engine/unicode/UnicodeData.h"
#include "game/data/BalancingManager.h"
#include "game/data/PlaySettings.h"
#include "game/interface/EnableInputScope.h"
#include "game/liveservices/RIROAnalytics.h"
#include "game/online/OnlineServiceManager.h"
#include "game/online/RIROPlayerManager.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

using Core::Log;
using Engine::Task;

namespace
{
const Engine::RegisteredType<EnterNamePopup> s_type;
} // namespace

Task<> EnterNamePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::NameEntryPopup);
    RIROSave::PlayerAskedForName.Set(true);
    const auto* wish = context.UserDataOrNull<IContext>();
    m_continueToGame = wish && wish->EnterNamePopup_ContinueToGame();
    m_inputField->SetCharacterLimit(Game().m_balancing.GetSettings<MiscSettings>().m_maxPlayerNameCharacters);
    m_inputField->m_onValidateInput = ValidateInput;
    const bool fill = !wish || wish->EnterNamePopup_FillUserName();
    m_inputField->SetTextWithoutNotify(fill ? Game().m_realtime.m_localPlayer->Name() : "");
    OnInputValueChanged();
}

Task<> EnterNamePopup::OnEnter(Flow::FlowContext& context)
{
    m_inputField->Select();
    m_inputField->ActivateInputField();
    co_await RIROPopup::OnEnter(context);
}

// ---- Typing --------------------------------------------------------------------------------------------------------

char16_t EnterNamePopup::ValidateInput(std::u16string_view text, std::size_t position, char16_t added)
{
    constexpr std::u16string_view Marks = u"!-_'";
    const bool isAfterBlank = position == 0 || text[position - 1] == ' ';
    const bool isBeforeBlank = position < text.size() && text[position] == ' ';
    const bool needsLetter = Engine::UnicodeData::GetBidiType(added) == Engine::BidiType::NSM; // An accent, say.
    const bool fits = added == ' ' ? !isAfterBlank && !isBeforeBlank
                                   : Marks.find(added) != Marks.npos ||
                                         (Engine::UnicodeData::IsInWords(added) && !(needsLetter && isAfterBlank));
    return fits ? added : u'\0';
}

void EnterNamePopup::OnInputValueChanged()
{
    m_button->SetInteractable(Engine::ToUtf16(Engine::Trim(m_inputField->GetText())).size() >= MinCharacters);
}

// ---- Changing the name ---------------------------------------------------------------------------------------------

void EnterNamePopup::OnOkayButtonPressed()
{
    ChangeNameAsync().Forget();
    Game().m_live.m_analytics.FunnelNufEvent(FunnelStep::NameEntered);
}

Task<> EnterNamePopup::ChangeNameAsync()
{
    const std::string name = m_inputField->GetText();
    if (name == Game().m_realtime.m_localPlayer->Name())
        Log::Info(LogID::ONLINE, "Alias did not change.");
    else
    {
        const EnableInputScope wait(false, "Changing name", true, 0);
        const Engine::Ref<EnterNamePopup> self = this;
        const ScreenServices& game = Game();
        const Task<bool> change = game.m_account ? game.m_account->ChangeName(name) : Engine::CompletedTask(false);
        const bool isChanged = co_await change;
        if (isChanged)
        {
            game.m_players.GenerateAndSyncPlayerData();
            RIROSave::PlayerChangedName.Set(true);
            Log::Info(LogID::ONLINE, "Alias changed");
        }
        if (!self)
            co_return;
        if (!isChanged)
        {
            Log::Error(LogID::ONLINE, "Failed to change name... continuing");
            m_explanation->SetKey("errors.tryagain");
            m_inputField->ActivateInputField();
            co_return;
        }
    }
    ClosePopup();
    if (m_continueToGame)
        Flow().ReliableTrigger("TutorialPopup");
}

void EnterNamePopup::Describe(Engine::TypeBuilder<EnterNamePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&EnterNamePopup::m_inputField, &EnterNamePopup::m_button, &EnterNamePopup::m_explanation>();
    type.Method<&EnterNamePopup::OnInputValueChanged>("_OnInputValueChanged");
    type.Method<&EnterNamePopup::OnOkayButtonPressed>("_OnOkayButtonPressed");
}

} // namespace Game
