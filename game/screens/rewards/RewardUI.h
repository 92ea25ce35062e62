#pragma once

#include "engine/async/Task.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/ControlEvent.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/layout/ILayoutElement.h"
#include "game/interface/customization/IRewardPosition.h"
#include "packages/audio/AudioEventGuid.h"

// How screens show the prizes of a reward. A RewardUI makes a copy of its template for each prize; the views on it show
// one thing each, as soon as the composite above them is told the reward:
//
//     m_rewardUI->Initialise(int(reward.GetPrizes().size()));
//     m_informationComposite->Show(reward);
//     m_rewardUI->Reveal().Forget();
namespace Game
{

class RewardInformationComposite : public UI::AInformationComposite<RewardInformationComposite, RewardInstance>
{
public:
    static void Describe(Engine::TypeBuilder<RewardInformationComposite>& type) { type.Base<Engine::Component>(); }
};

// Tells the views on a prize's copy which prize is theirs.
class RewardIndexComponent : public Engine::Component
{
public:
    void UpdateIndexInComponents(int newIndex) const;

    static void Describe(Engine::TypeBuilder<RewardIndexComponent>& type) { type.Base<Engine::Component>(); }
};

// Lets a prize appear in its place, which is empty before.
class RewardFlight : public Engine::Component, public IRewardPosition
{
public:
    struct Route
    {
        const Engine::Transform* m_from = nullptr;      // None to grow where it is.
        const Engine::Transform* m_spotlight = nullptr; // Where great prizes are shown first, if anywhere.
        const float& m_pace;                            // 1 for the usual one; it may change on the way.
    };
    Engine::Task<> Fly(Route route);
    // A whole item, or one of the rarest kind.
    bool IsGreat() const { return m_isGreat; }

    static void Describe(Engine::TypeBuilder<RewardFlight>& type);

protected:
    void ShowPrize(const PrizeInstance& prize) override;

private:
    struct Pose
    {
        Engine::Vector3 m_position;
        float m_scale = 1;
    };
    Engine::Task<> Move(Pose from, Pose to, float seconds, const float& pace) const;
    void TakeGroundColour() const;

    Engine::Ref<Engine::GameObject> m_content;
    Engine::Ref<Engine::CanvasGroup> m_halo; // In the spotlight only.
    // These get the colour of the ground, which tells the rarity.
    Engine::Ref<Engine::Graphic> m_ground;
    std::vector<Engine::Ref<Engine::Graphic>> m_tinted;
    std::vector<Sounds::AudioEventGuid> m_sounds; // By rarity; the last one for whatever is rarer.
    float m_flightTime = 0.4F;
    float m_spotlightTime = 0.9F;
    float m_spotlightScale = 1.7F;

    std::size_t m_rarity = 0;
    bool m_isGreat = false;
};

class RewardUI : public Engine::Component
{
public:
    void Initialise(int totalRewards);
    // One after the other. Rewards begin with their best prize, so that one comes last, and lies over the others.
    Engine::Task<> Reveal();

    float m_pace = 1; // Of the revealing; more than 1 for those who can't wait.

    static void Describe(Engine::TypeBuilder<RewardUI>& type);

private:
    Engine::Ref<RewardIndexComponent> m_prefab;
    float m_firstDelay = 0.2F;
    float m_delay = 0.25F;
    Engine::Ref<Engine::Transform> m_origin;
    Engine::Ref<Engine::Transform> m_spotlight;
    Engine::ControlEvent<> m_onPrize; // Each time when one sets off.
    Engine::ControlEvent<> m_onRevealed;

    std::vector<RewardFlight*> m_prizes;
};

// Arranges its children in centred rows from below. They shrink together when there is no room for so many.
class PrizeRows : public Engine::UIBehaviour, public Engine::ILayoutGroup
{
public:
    void SetLayoutHorizontal() override {}
    void SetLayoutVertical() override; // Both sizes are known by then.

    void OnEnable() override { Rearrange(); }
    void OnChildrenChanged() override { Rearrange(); }
    void OnRectTransformDimensionsChange() override { Rearrange(); }
    static void Describe(Engine::TypeBuilder<PrizeRows>& type);

private:
    void Rearrange() const;

    Engine::Vector2 m_cellSize{330, 404}; // With the room between them.
};

} // namespace Game
