#include "game/screens/store/offers/OfferContent.h"

#include "engine/objects/Values.h"
#include "game/customization/CustomizationUtils.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"
#include "packages/localisation/LocalisationManager.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<OfferContentUI> s_content;
const Engine::RegisteredType<OfferContentGroup> s_group;
} // namespace

std::vector<OfferContent> OfferContent::CreateAllOfferContents(const RewardDefinition& reward)
{
    std::vector<OfferContent> contents;
    for (const PrizeDefinition& prize : reward.m_prizes)
    {
        const auto line = std::ranges::find(contents, prize.m_type, &OfferContent::m_type);
        if (line == contents.end() || prize.m_type == PrizeType::Customisation)
            contents.push_back({prize.m_type, prize.m_prizeData, prize.m_prizeSecondaryData, prize.m_maxQuantity});
        else
            line->m_quantity += prize.m_maxQuantity;
    }
    return contents;
}

OfferSummary::OfferSummary(const RewardDefinition& reward)
{
    for (const PrizeDefinition& prize : reward.m_prizes)
    {
        const auto rarity = CustomizationRarity(prize.m_prizeData);
        const bool isOneRarity =
            prize.m_type == PrizeType::Duplicate && prize.m_prizeData == prize.m_prizeSecondaryData;
        if (prize.m_type == PrizeType::SoftCurrency)
            m_coins += prize.m_minQuantity;
        else if (prize.m_type == PrizeType::Customisation)
            m_items += prize.m_minQuantity;
        else if (isOneRarity && rarity == CustomizationRarity::Rare)
            m_rare += prize.m_minQuantity;
        else if (isOneRarity && rarity == CustomizationRarity::Epic)
            m_epic += prize.m_minQuantity;
    }
}

std::string OfferSummary::Text() const
{
    const Localisation::LocalisationManager& texts = *Localisation::LocalisationManager::Instance();
    std::string text;
    const auto add = [&](bool isThere, const char* key, std::vector<Localisation::Parameter> values)
    {
        if (isThere && !text.empty())
            text += '\n';
        if (isThere)
            text += texts.Translate(key, values);
    };
    add(m_coins > 0, "store.coins", {m_coins});
    add(m_items > 0, "offer.items", {m_items});
    add(m_rare + m_epic > 0, "fto.description", {m_rare, m_epic});
    return text;
}

void OfferContentUI::PopulateOffer(const OfferContent& content)
{
    m_quantityText->SetText(content.m_quantity > 1 ? std::to_string(content.m_quantity) : "");
    const bool isItem = content.m_type == PrizeType::Customisation;
    const Customization item{CustomizationType(content.m_data), content.m_secondaryData};
    m_ownedMark->SetActive(isItem && CustomizationUtils::IsCustomizationUnlocked(item));
    if (isItem)
        LoadIcon(item).Forget();
    else
        m_rewardIcon->SetSprite(RIROPopup::Of(*this).Game().m_icons.GetOfferIcon(int(content.m_type)));
    m_rewardIcon->SetEnabled(m_rewardIcon->ActiveSprite()); // Without one it would be a white box.
}

Engine::Task<> OfferContentUI::LoadIcon(Customization item) const
{
    const Engine::Ref<Engine::UIImage> image = m_rewardIcon;
    Engine::Sprite* icon =
        co_await RIROPopup::Of(*this).Game().m_visuals.GetSpriteForCustomisation(item.m_type, item.m_id);
    if (!image || !icon)
        co_return;
    image->SetSprite(icon);
    image->SetEnabled(true);
}

void OfferContentGroup::Show(const RewardDefinition& reward) const
{
    const std::vector<OfferContent> contents = OfferContent::CreateAllOfferContents(reward);
    for (std::size_t i = 0; i < m_contentUI.size(); ++i)
    {
        m_contentUI[i]->GetGameObject().SetActive(i < contents.size());
        if (i < contents.size())
            m_contentUI[i]->PopulateOffer(contents[i]);
    }
    if (!m_descriptionText)
        return;
    const OfferSummary summary(reward);
    m_descriptionText->GetGameObject().SetActive(summary.m_rare + summary.m_epic > 0);
    m_descriptionText->UpdateParameters({summary.m_rare, summary.m_epic});
}

void OfferContentUI::Describe(Engine::TypeBuilder<OfferContentUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&OfferContentUI::m_quantityText, &OfferContentUI::m_rewardIcon, &OfferContentUI::m_ownedMark>();
}

void OfferContentGroup::Describe(Engine::TypeBuilder<OfferContentGroup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&OfferContentGroup::m_contentUI, &OfferContentGroup::m_descriptionText>();
}

} // namespace Game
