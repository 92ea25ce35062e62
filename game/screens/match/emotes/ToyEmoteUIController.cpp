#include "game/screens/match/emotes/ToyEmoteUIController.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "game/customization/VisualDataManager.h"
#include "game/interface/RIROPopup.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<EmoteButtonUI> s_button;
const Engine::RegisteredType<ToyEmoteUIController> s_picker;
} // namespace

void EmoteButtonUI::Populate(const EmoteDefinition& emote, std::function<void(const EmoteDefinition&)> pressed)
{
    m_definition = &emote;
    m_pressed = std::move(pressed);
    m_view->Show(emote);
}

void EmoteButtonUI::Describe(Engine::TypeBuilder<EmoteButtonUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&EmoteButtonUI::m_view>();
    type.Method<&EmoteButtonUI::OnButtonPressed>("_OnButtonPressed");
}

// ---- Pages ---------------------------------------------------------------------------------------------------------

void ToyEmoteUIController::OnWake()
{
    m_game = &RIROPopup::Of(*this).Game();
    m_currentEmojis = m_buttonContainer->GetComponentsInChildren<EmoteButtonUI>(true);
    const int perPage = int(m_currentEmojis.size());
    m_maxPages = (int(m_game->m_visuals.Get<EmoteVisualDatabase>().Count()) + perPage - 1) / perPage;
    m_currentPage = RIROSave::EmotePage.Get();
    if (m_currentPage < 0 || m_currentPage >= m_maxPages)
        RIROSave::EmotePage.Set(m_currentPage = 0);
    PreparePips();
    ShowPage();
}

void ToyEmoteUIController::PreparePips() const
{
    const bool hasPages = m_maxPages > 1;
    m_selectedPip->GetGameObject().SetActive(hasPages);
    m_nonSelectedPip->SetActive(hasPages);
    m_previousButton->GetGameObject().SetActive(hasPages);
    m_nextButton->GetGameObject().SetActive(hasPages);
    for (int pips = 2; pips < m_maxPages; ++pips)
        Engine::Instantiate(*m_nonSelectedPip, m_selectedPip->Parent());
}

void ToyEmoteUIController::TurnPage(int pages)
{
    m_currentPage = (m_currentPage + pages + m_maxPages) % m_maxPages;
    RIROSave::EmotePage.Set(m_currentPage);
    ShowPage();
}

void ToyEmoteUIController::ShowPage()
{
    const auto& emotes = m_game->m_visuals.Get<EmoteVisualDatabase>();
    m_selectedPip->SetSiblingIndex(std::size_t(m_currentPage));
    std::size_t next = std::size_t(m_currentPage) * m_currentEmojis.size();
    for (EmoteButtonUI* button : m_currentEmojis)
    {
        button->GetGameObject().SetActive(next < emotes.Count());
        if (next < emotes.Count())
            button->Populate(emotes.GetAtIndex(next), [this](const EmoteDefinition& emote) { EmotePressed(emote); });
        ++next;
    }
}

// The player sees it as the others do: when it comes back from the room.
void ToyEmoteUIController::EmotePressed(const EmoteDefinition& emote) const
{
    m_game->m_realtime.BroadcastPacket(PacketCodes::Emote, RIROPacket::EmojiPacket{.m_id = emote.m_id}.ToJSON(), true);
}

void ToyEmoteUIController::Describe(Engine::TypeBuilder<ToyEmoteUIController>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &ToyEmoteUIController::m_buttonContainer, &ToyEmoteUIController::m_selectedPip,
        &ToyEmoteUIController::m_nonSelectedPip, &ToyEmoteUIController::m_previousButton,
        &ToyEmoteUIController::m_nextButton>();
    type.Method<&ToyEmoteUIController::NextPage>("NextPage");
    type.Method<&ToyEmoteUIController::PreviousPage>("PreviousPage");
}

} // namespace Game
