#include "game/screens/rewards/RewardViews.h"

#include "engine/animation/Tween.h"
#include "engine/objects/Values.h"
#include "game/customization/CustomizationExtensions.h"
#include "game/customization/CustomizationUtils.h"
#include "game/customization/VisualDataManager.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/GainFlows.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<RewardIconComponent> s_icon;
const Engine::RegisteredType<RewardQuantityComponent> s_quantity;
const Engine::RegisteredType<RewardCoinsComponent> s_coins;
const Engine::RegisteredType<RewardBadgeComponent> s_badge;
const Engine::RegisteredType<RewardAnimationComponent> s_animation;
const Engine::RegisteredType<RewardDuplicatesCounterComponent> s_counter;
} // namespace

// ---- What it is ----------------------------------------------------------------------------------------------------

Engine::Task<> RewardIconComponent::LoadIcon(PrizeInstance prize)
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const int type = int(prize.m_type);
    Engine::Sprite* icon = co_await game.m_visuals.GetSpriteForPrize(std::move(prize), m_showFinal);
    m_image->SetSprite(icon ? icon : game.m_icons.GetRewardIcon(type)); // Levels have none of their own.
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

void RewardBadgeComponent::ShowPrize(const PrizeInstance& prize)
{
    m_badge->SetActive(HasCustomization(prize) && CustomizationUtils::IsCustomizationUnlocked(GetCustomization(prize)));
}

void RewardAnimationComponent::ShowPrize(const PrizeInstance& prize)
{
    m_state = HasCustomization(prize) ? STATE_DUPLICATE : STATE_STANDARD;
    m_transition = HasCustomization(prize) && prize.m_type == PrizeType::SoftCurrency;
    Apply();
}

void RewardAnimationComponent::Apply() const
{
    m_animator->SetInteger("state", m_state);
    m_animator->SetBool("transition", m_transition);
}

// ---- Coins ---------------------------------------------------------------------------------------------------------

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

// ---- An item's parts -----------------------------------------------------------------------------------------------

void RewardDuplicatesCounterComponent::ShowPrize(const PrizeInstance& prize)
{
    const bool isItem = prize.m_type == PrizeType::Customisation;
    const bool isShown = isItem || prize.m_type == PrizeType::Duplicate;
    m_container->SetActive(isShown);
    if (!isShown)
        return;
    const Customization item = GetCustomization(prize);
    const int required = CustomizationUtils::GetRequiredDuplicatesForCustomization(item);
    DisplayContent(item, isItem ? required : prize.m_quantity);
}

void RewardDuplicatesCounterComponent::DisplayContent(Customization item, int quantity)
{
    m_required = CustomizationUtils::GetRequiredDuplicatesForCustomization(item);
    m_current = CustomizationUtils::IsCustomizationUnlocked(item)
                    ? m_required
                    : CustomizationUtils::GetCurrentDuplicatesForCustomization(item);
    m_requiredText->SetText(std::to_string(m_required));
    ShowCount(float(std::max(0, m_current - quantity)));
    ShowLock(true);
}

void RewardDuplicatesCounterComponent::OnEnable()
{
    if (m_display == float(m_current))
        return;
    Engine::Tween::To<float>(
        *this, [this] { return m_display; }, [this](float count) { ShowCount(count); }, float(m_current), m_fillTime)
        .OnComplete([this] { ShowLock(m_current != m_required); });
}

void RewardDuplicatesCounterComponent::ShowCount(float count)
{
    m_display = count;
    m_slider->SetValue(m_required > 0 ? std::clamp(count / float(m_required), 0.0F, 1.0F) : 1);
    m_currentText->SetText(std::to_string(int(count)));
}

void RewardDuplicatesCounterComponent::ShowLock(bool isLocked) const
{
    if (m_lockedObject)
        m_lockedObject->SetActive(isLocked);
    if (m_unlockedObject)
        m_unlockedObject->SetActive(!isLocked);
}

// ---- Their fields --------------------------------------------------------------------------------------------------

void RewardIconComponent::Describe(Engine::TypeBuilder<RewardIconComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RewardIconComponent::m_image, &RewardIconComponent::m_showFinal>();
}

void RewardQuantityComponent::Describe(Engine::TypeBuilder<RewardQuantityComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RewardQuantityComponent::m_text>();
}

void RewardBadgeComponent::Describe(Engine::TypeBuilder<RewardBadgeComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RewardBadgeComponent::m_badge>();
}

void RewardAnimationComponent::Describe(Engine::TypeBuilder<RewardAnimationComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&RewardAnimationComponent::m_animator>();
}

void RewardDuplicatesCounterComponent::Describe(Engine::TypeBuilder<RewardDuplicatesCounterComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &RewardDuplicatesCounterComponent::m_container, &RewardDuplicatesCounterComponent::m_slider,
        &RewardDuplicatesCounterComponent::m_currentText, &RewardDuplicatesCounterComponent::m_requiredText,
        &RewardDuplicatesCounterComponent::m_lockedObject, &RewardDuplicatesCounterComponent::m_unlockedObject,
        &RewardDuplicatesCounterComponent::m_fillTime>();
}

} // namespace Game
