/*
 * Lets the player choose between the saved state in the cloud and the one on the phone. OnPush
 * fills both sides from the CloudConflictData and marks neither, the two select buttons go through
 * Mark, and ConfirmSelection calls the matching callback from that data. OnUpdate closes the popup
 * without a choice when the conflict no longer belongs to the current player.
 */
#include "game/screens/cloudsave/CloudSavePopup.h"

#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/localisation/DateFormatter.h"
#include "packages/localisation/LocalisationManager.h"

namespace Game
{

using Localisation::DateFormatter;

namespace
{

const Engine::RegisteredType<CloudSaveIdentifierComposite> s_composite;
const Engine::RegisteredType<CloudSavePopup> s_popup;

// By the phone's clock.
std::string WriteTime(Engine::DateTime time)
{
    const Engine::Clock& clock = Engine::Clock::Current();
    // The difference between local time and UTC is added: two hours ahead, a save from 10:00 UTC
    // reads 12:00. It is today's difference, even for a save from another season.
    const Engine::DateTime local = time.AddTicks(clock.LocalNow().Ticks() - clock.UtcNow().Ticks());
    const Localisation::LanguageDetails& language =
        Localisation::LocalisationManager::Instance()->CurrentLanguageDetails();
    return DateFormatter::FormatDate(local, true, language) + ", " + DateFormatter::FormatTime(local, language);
}

} // namespace

void CloudSaveIdentifierComposite::Show(const RiroCloudSaveIdentifier& identifier) const
{
    m_level->UpdateShield(identifier.m_level);
    m_currency->SetText(std::to_string(identifier.m_pc));
    m_customisation->SetText(std::to_string(identifier.m_customisationCount));
    const Engine::DateTime time = identifier.m_saveTimestamp;
    // Zero ticks stand for no known time, and leave the text blank rather than showing the
    // calendar's first day.
    m_time->SetText(time.Ticks() == 0 ? "" : WriteTime(time));
    m_orvaneId->UpdateParameters({identifier.m_orvaneId});
}

Engine::Task<> CloudSavePopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    m_conflictData = context.GetUserData<CloudConflictData>();
    m_cloudSaveUI->Show(m_conflictData->m_cloudID);
    m_localSaveUI->Show(m_conflictData->m_localID);
    Mark({});
}

void CloudSavePopup::OnUpdate()
{
    // The data is empty before OnPush has filled it and after Close, so the trigger isn't fired
    // again on each later frame.
    if (m_conflictData && !m_conflictData->m_isStillTheirs())
        Close();
}

void CloudSavePopup::Mark(std::optional<bool> isCloud)
{
    m_isCloudMarked = isCloud;
    // An empty optional equals neither true nor false, so both marks go off and the button below
    // is locked.
    m_cloudSaveUI->Mark(isCloud == true);
    m_localSaveUI->Mark(isCloud == false);
    m_keepButton->SetInteractable(isCloud.has_value());
}

// The cloud's state brings all screens anew. It may come late, and somebody else take the phone before.
void CloudSavePopup::ConfirmSelection()
{
    // The exchange comes last, so a press with nothing marked doesn't use up the one choice.
    if (!m_conflictData || !m_isCloudMarked || std::exchange(m_hasChosen, true))
        return;
    // The popup stays open and keeps its data here, so OnUpdate can still close it if the player
    // changes meanwhile.
    if (*m_isCloudMarked)
        return m_conflictData->m_selectCloud();
    // The callback lives in m_conflictData, which Close empties, so it has to be called first.
    m_conflictData->m_selectLocal();
    Close();
}

void CloudSavePopup::Close()
{
    m_conflictData.reset();
    Flow().ReliableTrigger("CloudChosen"); // Not "Back", which the phone's key would fire, too.
}

void CloudSaveIdentifierComposite::Describe(Engine::TypeBuilder<CloudSaveIdentifierComposite>& type)
{
    using This = CloudSaveIdentifierComposite;
    type.Base<Engine::Component>();
    type.Fields<
        &This::m_level, &This::m_currency, &This::m_customisation, &This::m_time, &This::m_orvaneId, &This::m_mark>();
}

void CloudSavePopup::Describe(Engine::TypeBuilder<CloudSavePopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<&CloudSavePopup::m_cloudSaveUI, &CloudSavePopup::m_localSaveUI, &CloudSavePopup::m_keepButton>();
    type.Method<&CloudSavePopup::SelectCloud>("SelectCloud");
    type.Method<&CloudSavePopup::SelectLocal>("SelectLocal");
    type.Method<&CloudSavePopup::ConfirmSelection>("ConfirmSelection");
}

} // namespace Game
