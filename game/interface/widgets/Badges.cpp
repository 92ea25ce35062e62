/*
 * Decides when a button's badge shows and hands it to the button as content. A derived component
 * answers ShouldBadge and calls Refresh whenever the answer may have changed, as the inbox one
 * does on the events of its manager. BadgeUI shows the same text directly, without a button.
 */
#include "game/interface/widgets/Badges.h"

#include "engine/objects/Values.h"
#include "game/inbox/RIROInboxManager.h"
#include "game/interface/RIROPopup.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<InboxButtonBadgeComponent> s_inbox;
const Engine::RegisteredType<BadgeUI> s_badge;
} // namespace

void ABadgeComponent::Refresh()
{
    if (!m_button)
        return Core::Log::Warning(LogID::UI, "Could not update badge -- missing button reference.");
    // The count goes along in either case; the type Off is what hides the badge.
    const bool isShown = ShouldBadge();
    m_button->SetContent(
        SuperButtonBadgeContent(isShown ? m_activeBadgeType : SuperButtonBadgeContent::Type::Off, m_count));
}

void InboxButtonBadgeComponent::OnStart()
{
    if (RIROInboxManager* inbox = RIROPopup::Of(*this).Game().m_inbox)
    {
        Listen(inbox->OnInboxRefreshed(), [this] { Refresh(); });
        Listen(inbox->OnUnseenMessagesChanged(), [this] { Refresh(); });
    }
    // The events only tell of later changes, so the state at the start is fetched here.
    Refresh();
}

bool InboxButtonBadgeComponent::ShouldBadge()
{
    const RIROInboxManager* inbox = RIROPopup::Of(*this).Game().m_inbox;
    return inbox && inbox->UnseenMessagesAmount() > 0;
}

void BadgeUI::Show(BadgeType type, int amount)
{
    // Borrows the button content for its text, so both looks shorten alike: a count of 12 reads
    // "9+".
    m_text->SetText(SuperButtonBadgeContent(type, amount).Text());
    m_canvas->SetEnabled(type != BadgeType::Off);
}

void ABadgeComponent::Describe(Engine::TypeBuilder<ABadgeComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ABadgeComponent::m_button, &ABadgeComponent::m_activeBadgeType>();
}

void BadgeUI::Describe(Engine::TypeBuilder<BadgeUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&BadgeUI::m_text, &BadgeUI::m_canvas>();
}

} // namespace Game
