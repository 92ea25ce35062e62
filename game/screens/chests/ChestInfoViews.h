#pragma once

#include "game/interface/chests/ChestViews.h"
#include "packages/ui/button/SuperButton.h"

// What the ChestInfoPopup tells of its chest, and on its buttons.
namespace Game
{

using IChestView = UI::IInformationView<ChestInfo>;

// How long the chest's timer still runs.
class ChestTimerComponent : public Engine::Component, public IChestView
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestTimerComponent>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_localisedText;
};

// Of the chests in the store: how many copies of rare items there are at least.
class ChestCoinGuaranteedComponent : public Engine::Component, public IChestView
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestCoinGuaranteedComponent>& type);

private:
    Engine::Ref<UI::LocaliseSmartText> m_localiseText;
};

class AChestButtonComponent : public Engine::Component, public IChestView
{
public:
    static void Describe(Engine::TypeBuilder<AChestButtonComponent>& type);

protected:
    Engine::Ref<UI::SuperButton> m_button;
};

// Starts the timer: how long it will run.
class ChestTotalTimeComponent : public AChestButtonComponent
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestTotalTimeComponent>& type);

private:
    std::string m_unlockKey;
};

class ChestPurchaseComponent : public AChestButtonComponent
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestPurchaseComponent>& type) { type.Base<AChestButtonComponent>(); }
};

// Opens the chest at once, for coins.
class ChestCoinSpendComponent : public AChestButtonComponent
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestCoinSpendComponent>& type);

private:
    std::string m_coinKey = "store.coins";
    std::string m_insufficientFundsKey = "store.insufficient_funds";
    std::string m_spendCoinsKey = "store.unlock_now";
    std::string m_openNowKey = "core.free_exclamation";
};

// Shortens the timer for a video.
class ChestRemoveTimeComponent : public AChestButtonComponent
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<ChestRemoveTimeComponent>& type);

private:
    std::string m_removeTimeKey = "store.remove_time";
    std::string m_unlockNowKey = "store.unlock_now";
};

// Gives the free chest for a video.
class FreeChestVideoComponent : public AChestButtonComponent
{
public:
    void Show(const ChestInfo& chest) override;
    static void Describe(Engine::TypeBuilder<FreeChestVideoComponent>& type) { type.Base<AChestButtonComponent>(); }
};

} // namespace Game
