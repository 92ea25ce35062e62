#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/interface/widgets/Badges.h"

namespace Game
{

class InboxPopup;

// One message of the inbox, with a button for each thing that can be done with it.
class InboxMessageUI : public Engine::Component
{
public:
    // The popup has to outlive it.
    void Show(InboxPopup& popup, RIROInboxManager::Message message);
    // False once the message has expired.
    bool UpdateTimer();

    // For its buttons.
    void OnCheckItOut();
    void OnCollectOrDismiss();

    static void Describe(Engine::TypeBuilder<InboxMessageUI>& type);

private:
    Engine::Ref<UI::SmartText> m_title;
    Engine::Ref<UI::SmartText> m_body;
    Engine::Ref<UI::SmartText> m_timerText;
    Engine::Ref<Engine::GameObject> m_checkItOutButton;
    Engine::Ref<Engine::GameObject> m_collectButton;
    Engine::Ref<Engine::GameObject> m_dismissButton;
    Engine::Ref<BadgeUI> m_badge;
    Engine::Ref<Engine::UIImage> m_icon;
    std::vector<Engine::Ref<Engine::Sprite>> m_iconSprites; // By InboxMessageData::MessageIcon.

    InboxPopup* m_inboxPopup = nullptr;
    RIROInboxManager::Message m_message;
};

} // namespace Game
