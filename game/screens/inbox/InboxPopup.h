#pragma once

#include "game/interface/RIROPopup.h"
#include "game/screens/inbox/InboxMessageUI.h"

namespace Game
{

// The messages that the player hasn't dealt with, the newest first. To open it is to have seen them all.
class InboxPopup : public RIROPopup
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    // Collects or dismisses it. Who presses twice doesn't mean the next message, which has come into its place.
    void TakeOut(const RIROInboxManager::Message& message);

    static void Describe(Engine::TypeBuilder<InboxPopup>& type);

private:
    void RefreshMessages();
    bool UpdateTimers();
    InboxMessageUI& Row(std::size_t index);

    Engine::Ref<Engine::Transform> m_inboxList;
    Engine::Ref<Engine::GameObject> m_inboxContainer; // Shows in place of m_noMessages when there are any.
    Engine::Ref<Engine::GameObject> m_noMessages;
    Engine::Ref<InboxMessageUI> m_inboxMessagePrefab;

    double m_lastTaken = -1;                               // By the clock, in seconds.
    std::vector<Engine::Ref<InboxMessageUI>> m_messageUIs; // Those that aren't needed are hidden.
};

} // namespace Game
