#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/customization/IRewardPosition.h"
#include "game/profile/Customization.h"
#include "packages/ui/text/SmartText.h"

// Each shows one thing about a prize.
namespace Game
{

class RewardIconComponent : public Engine::Component, public IRewardPosition
{
public:
    static void Describe(Engine::TypeBuilder<RewardIconComponent>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override { LoadIcon(prize).Forget(); }

private:
    Engine::Task<> LoadIcon(PrizeInstance prize);

    Engine::Ref<Engine::UIImage> m_image;
    bool m_showFinal = true; // Coins, also where they stand in for an item.
};

class RewardQuantityComponent : public Engine::Component, public IRewardPosition
{
public:
    static void Describe(Engine::TypeBuilder<RewardQuantityComponent>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    Engine::Ref<UI::SmartText> m_text;
};

// Sends coins to the screen's counter as soon as the prize can be seen.
class RewardCoinsComponent : public Engine::Component, public IRewardPosition
{
public:
    void OnEnable() override { SpawnCoins(); }
    static void Describe(Engine::TypeBuilder<RewardCoinsComponent>& type) { type.Base<Engine::Component>(); }

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    void SpawnCoins();

    int m_amount = 0; // That still wait.
};

// Marks items that the player has as a whole.
class RewardBadgeComponent : public Engine::Component, public IRewardPosition
{
public:
    static void Describe(Engine::TypeBuilder<RewardBadgeComponent>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    Engine::Ref<Engine::GameObject> m_badge;
};

// Tells the animator of a prize what it is: the "state" is 1 for cosmetic items, and "transition" is true for the coins
// that an item turns into when the player has no use for it.
class RewardAnimationComponent : public Engine::Component, public IRewardPosition
{
public:
    void OnEnable() override { Apply(); }
    static void Describe(Engine::TypeBuilder<RewardAnimationComponent>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    enum State : int
    {
        STATE_STANDARD = 0,
        STATE_DUPLICATE = 1
    };
    void Apply() const;

    Engine::Ref<Engine::Animator> m_animator;
    State m_state = STATE_STANDARD;
    bool m_transition = false;
};

// Fills an item's bar by the parts that the player has won, as soon as it can be seen.
class RewardDuplicatesCounterComponent : public Engine::Component, public IRewardPosition
{
public:
    void OnEnable() override;
    static void Describe(Engine::TypeBuilder<RewardDuplicatesCounterComponent>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    void DisplayContent(Customization item, int quantity);
    void ShowCount(float count);
    void ShowLock(bool isLocked) const;

    Engine::Ref<Engine::GameObject> m_container;
    Engine::Ref<Engine::Slider> m_slider;
    Engine::Ref<UI::SmartText> m_currentText;
    Engine::Ref<UI::SmartText> m_requiredText;
    Engine::Ref<Engine::GameObject> m_lockedObject;
    Engine::Ref<Engine::GameObject> m_unlockedObject;
    float m_fillTime = 0.8F;

    int m_required = 0;
    int m_current = 0;
    float m_display = 0; // What the bar shows.
};

} // namespace Game
