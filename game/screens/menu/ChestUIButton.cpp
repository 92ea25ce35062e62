#include "game/screens/menu/ChestUIButton.h"

#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/data/ChestTables.h"
#include "game/economy/Economy.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/ButtonContents.h"
#include "game/interface/widgets/TimeLeft.h"
#include "packages/ui/timer/TimerManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<ChestUIButton> s_button;
const Engine::RegisteredType<ChestUIController> s_controller;
} // namespace

void ChestUIButton::AssignChest(const ChestManager::Chest& chest)
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const ChestTracker& tracker = chest->Tracker();
    m_chestInfo = {game.m_balancing.Get<ChestBalancingData>().GetChest(chest->ChestID()), chest};
    m_button->SetInteractable(true);
    m_button->SetContent(UI::SuperButtonImage(game.m_icons.GetChestIcon(IconVisualsData::WonChest)));
    SetButtonState(tracker.IsRunning() || tracker.HasCompleted() ? Active : Idle);
    UI::TimerManager::Instance()->RegisterTimer(*this, [this] { return UpdateText(); });
    UpdateText();
}

void ChestUIButton::DisableButton()
{
    m_chestInfo = {};
    m_button->SetInteractable(false);
    UI::TimerManager::Instance()->UnregisterTimer(*this);
    SetButtonState(Empty);
}

bool ChestUIButton::UpdateText()
{
    const ChestTracker& tracker = m_chestInfo.m_instance->Tracker();
    std::string text;
    float timeToOpen = -1;
    if (tracker.IsRunning())
        text = "<img=icon_timer/>" + TimeLeft(tracker.TimeRemaining());
    else if (tracker.HasCompleted())
    {
        text = Localisation::LocalisationManager::Instance()->Translate(m_openTextKey);
        SetButtonState(Active);
    }
    else
        timeToOpen = std::chrono::duration<float>(tracker.GetTotalTime()).count();
    m_button->SetContent(SuperButtonTimeBadgeContent(timeToOpen));
    m_button->SetContent(UI::SuperButtonText(std::move(text)));
    return tracker.IsRunning();
}

void ChestUIButton::OnButtonPressed()
{
    RIROPopup::Of(*this).OpenPopup("ChestInfoPopup", m_chestInfo);
}

Engine::Task<> ChestUIController::OnPush(Flow::FlowContext& context)
{
    PopulateChestButtons(dynamic_cast<RIROFlowManager&>(context.Manager()).Game().m_economy.m_chests);
    co_return;
}

void ChestUIController::PopulateChestButtons(const ChestManager& chests)
{
    const auto& held = chests.ChestInstances();
    for (std::size_t i = 0; i < m_chestButtons.size(); ++i)
        if (i < held.size())
            m_chestButtons[i]->AssignChest(held[i]);
        else
            m_chestButtons[i]->DisableButton();
    if (!held.empty() && !chests.HasRunningTracker() && !chests.HasReadyChest())
        m_chestButtons.front()->SetButtonState(ChestUIButton::Active);
}

void ChestUIButton::Describe(Engine::TypeBuilder<ChestUIButton>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestUIButton::m_button, &ChestUIButton::m_openTextKey>();
    type.Method<&ChestUIButton::OnButtonPressed>("_OnButtonPressed");
}

void ChestUIController::Describe(Engine::TypeBuilder<ChestUIController>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestUIController::m_chestButtons>();
}

} // namespace Game
