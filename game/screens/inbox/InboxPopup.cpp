#include "game/screens/inbox/InboxPopup.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/time/Clock.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<InboxPopup> s_type;
} // namespace

Engine::Task<> InboxPopup::OnPush(Flow::FlowContext& context)
{
    co_await RIROPopup::OnPush(context);
    if (RIROInboxManager* inbox = Game().m_inbox)
        Listen(inbox->OnInboxRefreshed(), [this] { RefreshMessages(); });
    UI::TimerManager::Instance()->RegisterTimer(*this, [this] { return UpdateTimers(); });
    RefreshMessages();
}

bool InboxPopup::UpdateTimers()
{
    bool hasExpired = false;
    for (const Engine::Ref<InboxMessageUI>& row : m_messageUIs)
        hasExpired |= row->GetGameObject().ActiveSelf() && !row->UpdateTimer();
    if (hasExpired)
        RefreshMessages();
    return true;
}

void InboxPopup::RefreshMessages()
{
    RIROInboxManager* inbox = Game().m_inbox;
    std::size_t count = 0;
    if (inbox)
        for (const RIROInboxManager::Message& message : inbox->Messages())
            if (!message->m_isRead && !message->IsMessageExpired())
                Row(count++).Show(*this, message);
    for (std::size_t index = count; index < m_messageUIs.size(); ++index)
        m_messageUIs[index]->GetGameObject().SetActive(false);
    m_inboxContainer->SetActive(count > 0);
    m_noMessages->SetActive(count == 0);
    if (inbox)
        inbox->SetAllMessagesToSeen();
}

InboxMessageUI& InboxPopup::Row(std::size_t index)
{
    if (index == m_messageUIs.size())
        m_messageUIs.push_back(&Engine::Instantiate(*m_inboxMessagePrefab, m_inboxList.Get()));
    return *m_messageUIs[index];
}

void InboxPopup::TakeOut(const RIROInboxManager::Message& message)
{
    constexpr double TwoPresses = 0.4; // Seconds between them at the most.
    const double now = Engine::Clock::Current().UnscaledTime();
    if (now - m_lastTaken < TwoPresses)
        return;
    m_lastTaken = now;
    Game().m_inbox->MarkMessageRead(message);
}

void InboxPopup::Describe(Engine::TypeBuilder<InboxPopup>& type)
{
    type.Base<RIROPopup>();
    type.Fields<
        &InboxPopup::m_inboxList, &InboxPopup::m_inboxContainer, &InboxPopup::m_noMessages,
        &InboxPopup::m_inboxMessagePrefab>();
}

} // namespace Game
