#pragma once

#include "game/economy/ChestInfo.h"
#include "game/economy/ChestManager.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"
#include "packages/ui/button/SuperButton.h"

namespace Game
{

// A place for one of the chests that the player has won: shows how long it still takes to open it.
class ChestUIButton : public Engine::Component
{
public:
    // The button's type says how it looks.
    enum ButtonState
    {
        Idle = 0,
        Active = 1, // It can be opened, or soon can, or is the one to begin with.
        Empty = 2
    };
    void SetButtonState(ButtonState state) { m_button->SetButtonType(state); }

    void AssignChest(const ChestManager::Chest& chest);
    void DisableButton();

    // For buttons.
    void OnButtonPressed();

    static void Describe(Engine::TypeBuilder<ChestUIButton>& type);

private:
    bool UpdateText(); // False when it stays as it is.

    Engine::Ref<UI::SuperButton> m_button;
    std::string m_openTextKey;

    ChestInfo m_chestInfo;
};

// Shows the player's chests in the menu, in the order in which they were won.
class ChestUIController : public Engine::Component, public Flow::IStatePushHandler, public Flow::IStateEnterHandler
{
public:
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override { return OnPush(context); }

    static void Describe(Engine::TypeBuilder<ChestUIController>& type);

private:
    void PopulateChestButtons(const ChestManager& chests);

    std::vector<Engine::Ref<ChestUIButton>> m_chestButtons;
};

} // namespace Game
