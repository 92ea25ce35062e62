#pragma once

#include "engine/async/Task.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/interface/customization/IRewardPosition.h"
#include "packages/ui/text/SmartText.h"

// How screens show the prizes of a reward. A RewardUI makes a copy of its template for each prize; the views on it show
// one thing each, as soon as the composite above them is told the reward:
//
//     m_rewardUI->Initialise(int(reward.GetPrizes().size()));
//     m_informationComposite->Show(reward);
namespace Game
{

class RewardInformationComposite : public UI::AInformationComposite<RewardInformationComposite, RewardInstance>
{
public:
    static void Describe(Engine::TypeBuilder<RewardInformationComposite>& type) { type.Base<Engine::Component>(); }
};

// Has a prize's place, and tells the views below which prize is theirs.
class RewardIndexComponent : public Engine::Component
{
public:
    void UpdateIndexInComponents(int newIndex) const;
    // The place is empty before.
    void Reveal() const;

    static void Describe(Engine::TypeBuilder<RewardIndexComponent>& type);

private:
    Engine::Ref<Engine::GameObject> m_content;
    float m_popTime = 0.35F;
};

class RewardUI : public Engine::Component
{
public:
    void Initialise(int totalRewards);

    static void Describe(Engine::TypeBuilder<RewardUI>& type);

private:
    Engine::Task<> Reveal(std::vector<RewardIndexComponent*> prizes) const;

    Engine::Ref<RewardIndexComponent> m_prefab;
    // They appear one after the other.
    float m_firstDelay = 0.9F;
    float m_delay = 0.25F;
};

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

} // namespace Game
