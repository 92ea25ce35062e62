#include "game/screens/rewards/RewardViews.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/GainFlows.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RewardInformationComposite> s_composite;
const Engine::RegisteredType<RewardUI> s_rewards;
const Engine::RegisteredType<RewardIndexComponent> s_index;
const Engine::RegisteredType<RewardIconComponent> s_icon;
const Engine::RegisteredType<RewardQuantityComponent> s_quantity;
const Engine::RegisteredType<RewardCoinsComponent> s_coins;
} // namespace

// ---- One copy for each prize ---------------------------------------------------------------------------------------

void RewardUI::Initialise(int totalRewards)
{
    std::vector<RewardIndexComponent*> prizes;
    for (int i = 0; i < totalRewards; ++i)
    {
        prizes.push_back(&Engine::Instantiate(*m_prefab, &GetTransform()));
        prizes.back()->UpdateIndexInComponents(i);
    }
    Reveal(std::move(prizes)).Forget();
}

Engine::Task<> RewardUI::Reveal(std::vector<RewardIndexComponent*> prizes) const
{
    co_await Engine::Delay(m_firstDelay);
    for (const RewardIndexComponent* prize : prizes)
    {
        prize->Reveal();
        co_await Engine::Delay(m_delay);
    }
}

void RewardIndexComponent::UpdateIndexInComponents(int newIndex) const
{
    for (IRewardPosition* view : GetGameObject().GetComponentsInChildren<IRewardPosition>(true))
        view->m_rewardIndex = newIndex;
}

void RewardIndexComponent::Reveal() const
{
    Engine::Transform& content = m_content->GetTransform();
    content.SetLocalScale({});
    m_content->SetActive(true);
    Engine::ScaleTo(content, Engine::Vector3::One, m_popTime).SetEase(Engine::Ease::OutBack);
}

// ---- What it shows -------------------------------------------------------------------------------------------------

Engine::Task<> RewardIconComponent::LoadIcon(PrizeInstance prize)
{
    const Engine::Task<Engine::Sprite*> loading =
        RIROPopup::Of(*this).Game().m_visuals.GetSpriteForPrize(std::move(prize), m_showFinal);
    if (Engine::Sprite* icon = co_await loading)
        m_image->SetSprite(icon);
}

// A whole item counts as the parts that were still missing.
void RewardQuantityComponent::ShowPrize(const PrizeInstance& prize)
{
    int quantity = prize.m_quantity;
    if (prize.m_type == PrizeType::Customisation)
    {
        const Customization item = GetCustomization(prize);
        quantity = CustomizationUtils::GetRequiredDuplicatesForCustomization(item) -
                   CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
    }
    m_text->SetText(Engine::Format("+{0}", quantity));
}

void RewardCoinsComponent::ShowPrize(const PrizeInstance& prize)
{
    m_amount = prize.m_type == PrizeType::SoftCurrency ? prize.m_quantity : 0;
    if (IsActiveAndEnabled())
        SpawnCoins();
}

void RewardCoinsComponent::SpawnCoins()
{
    const int amount = std::exchange(m_amount, 0);
    auto* flow = amount > 0 ? RIROPopup::Of(*this).Find<CoinGainFlow>() : nullptr;
    if (flow)
        flow->PlayerGainedCoins(amount, GetTransform());
}

void RewardUI::Describe(Engine::TypeBuilder<RewardUI>& type)
{
    type.Base<Engine::Component>();
    type.Field<&RewardUI::m_prefab>("m_prefab");
    type.Field<&RewardUI::m_firstDelay>("m_firstDelay");
    type.Field<&RewardUI::m_delay>("m_delay");
}

void RewardIndexComponent::Describe(Engine::TypeBuilder<RewardIndexComponent>& type)
{
    type.Base<Engine::Component>();
    type.Field<&RewardIndexComponent::m_content>("m_content");
    type.Field<&RewardIndexComponent::m_popTime>("m_popTime");
}

void RewardIconComponent::Describe(Engine::TypeBuilder<RewardIconComponent>& type)
{
    type.Base<Engine::Component>();
    type.Field<&RewardIconComponent::m_image>("m_image");
    type.Field<&RewardIconComponent::m_showFinal>("m_showFinal");
}

void RewardQuantityComponent::Describe(Engine::TypeBuilder<RewardQuantityComponent>& type)
{
    type.Base<Engine::Component>();
    type.Field<&RewardQuantityComponent::m_text>("m_text");
}

} // namespace Game
