#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/chests/ChestViews.h"
#include "game/interface/widgets/RIROSuperButton.h"
#include "game/screens/chests/ChestContents.h"

namespace Game
{

// Tells what is in a chest, and offers the next thing to do with it. Its trigger brings the ChestInfo: of a chest that
// the player has, of one that is for sale, or of the free one.
class ChestInfoPopup : public RIROPopup
{
public:
    using ChestState = ChestInfo::ChestState;

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For buttons.
    void BeginChestTimer();
    void OpenChest();
    void TryBuyChest();
    void WatchAd() { PlayVideo().Forget(); }
    void FreeChestAd() { PlayVideoFreeChest().Forget(); }
    void SpendCoins(); // To open it now.

    static void Describe(Engine::TypeBuilder<ChestInfoPopup>& type);

private:
    ChestState CurrentState() const;
    void UpdateUI();
    void ToggleUIVisibility() const;
    bool TryPay(std::int64_t price);

    // A new player can't go on without it, and is shown what to press.
    bool IsNUFPurchase() const;
    void ShowContentsTutorial();
    void OnChestInfoClicked() const;

    Engine::Task<> PlayVideo();
    Engine::Task<> PlayVideoFreeChest();

    Engine::Ref<ChestContentsGroup> m_chestContentsGroup;
    Engine::Ref<ChestInformationComposite> m_informationComposite;
    Engine::Ref<RIROSuperButton> m_exitButton;

    // What shows in each state.
    using Group = std::vector<Engine::Ref<Engine::GameObject>>;
    Group m_startUnlockingGroup;
    Group m_unlockingGroup;
    Group m_alreadyOpeningGroup;
    Group m_openGroup;
    Group m_purchasableGroup;
    Group m_watchAdGroup;

    ChestInfo m_chestInfo;
    double m_startTime = -1; // When the player has started the timer here.
    bool m_isOpened = false; // Nothing can be done with the chest any more.
    bool m_isWatching = false;
};

} // namespace Game
