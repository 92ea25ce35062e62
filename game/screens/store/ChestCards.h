#pragma once

#include "game/economy/ChestInfo.h"
#include "packages/ui/button/SuperButton.h"

// The store's chests. Each card leads to the ChestInfoPopup, where the chest is paid for.
namespace Game
{

class CoinChestUI : public Engine::Component
{
public:
    // Whether the coins suffice for it.
    void Refresh();

    // For its button.
    void ShowChest();

    static void Describe(Engine::TypeBuilder<CoinChestUI>& type);

private:
    Engine::Ref<UI::SuperButton> m_button;
    std::string m_chestID;
    const ChestDefinition* m_chestDefinition = nullptr;
};

// Counts down to the next free chest, which a video brings.
class FreeChestUI : public Engine::Component
{
public:
    void Refresh();

    // For its button.
    void OnButtonPressed();

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<FreeChestUI>& type);

private:
    void RememberSeen();

    Engine::Ref<UI::SuperButton> m_button;
    bool m_impressionShown = false;
};

} // namespace Game
