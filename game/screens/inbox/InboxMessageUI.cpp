#include "game/screens/inbox/InboxMessageUI.h"

#include "engine/objects/Values.h"
#include "game/interface/widgets/TimeLeft.h"
#include "game/match/RIROSimulation.h"
#include "game/screens/inbox/InboxPopup.h"
#include "game/utils/Links.h"

namespace Game
{

namespace
{

const Engine::RegisteredType<InboxMessageUI> s_type;

constexpr std::chrono::days LongestCountdown(99); // Nobody waits for the end of what stays for years.

} // namespace

void InboxMessageUI::Show(InboxPopup& popup, RIROInboxManager::Message message)
{
    m_inboxPopup = &popup;
    m_message = std::move(message);
    const InboxMessageData& data = m_message->m_data;
    GetGameObject().SetActive(true);
    m_title->SetText(data.m_title);
    m_body->SetText(data.m_body);
    m_body->GetGameObject().SetActive(!data.m_body.empty());
    m_checkItOutButton->SetActive(data.ShowLinkButton());
    m_collectButton->SetActive(data.ShowGiftButton());
    m_dismissButton->SetActive(data.ShowDismissButton());
    if (const auto icon = std::size_t(data.m_icon); icon < m_iconSprites.size())
        m_icon->SetSprite(m_iconSprites[icon].Get());
    m_badge->Show(m_message->m_isSeen ? BadgeUI::BadgeType::Off : BadgeUI::BadgeType::Exclamation, 0);
    UpdateTimer();
}

bool InboxMessageUI::UpdateTimer()
{
    const std::chrono::seconds left = m_message->GetTimeLeft();
    m_timerText->GetGameObject().SetActive(left <= LongestCountdown);
    m_timerText->SetText("<img=icon_timer/>" + TimeLeft(left));
    return left.count() >= 0;
}

void InboxMessageUI::OnCheckItOut()
{
    Utils::OpenURL(m_message->m_data.m_externalLink, m_inboxPopup->Game().m_simulation.GetMatch().LocalPlayerId());
}

void InboxMessageUI::OnCollectOrDismiss()
{
    m_inboxPopup->TakeOut(m_message);
}

void InboxMessageUI::Describe(Engine::TypeBuilder<InboxMessageUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &InboxMessageUI::m_title, &InboxMessageUI::m_body, &InboxMessageUI::m_timerText,
        &InboxMessageUI::m_checkItOutButton, &InboxMessageUI::m_collectButton, &InboxMessageUI::m_dismissButton,
        &InboxMessageUI::m_badge, &InboxMessageUI::m_icon, &InboxMessageUI::m_iconSprites>();
    type.Method<&InboxMessageUI::OnCheckItOut>("OnCheckItOut");
    type.Method<&InboxMessageUI::OnCollectOrDismiss>("OnCollectOrDismiss");
}

} // namespace Game
