#pragma once

#include "engine/async/Task.h"
#include "engine/ui/graphics/UIImage.h"
#include "game/data/RewardBalancingData.h"
#include "game/profile/Customization.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// One line of what an offer brings.
struct OfferContent
{
    PrizeType m_type = PrizeType::Customisation;
    std::int32_t m_data = 0;
    std::int32_t m_secondaryData = 0;
    std::int32_t m_quantity = 0;

    // Each cosmetic item has its own line; of anything else there is one for each type.
    static std::vector<OfferContent> CreateAllOfferContents(const RewardDefinition& reward);

    bool operator==(const OfferContent&) const = default;
};

// What the player gets for certain.
struct OfferSummary
{
    explicit OfferSummary(const RewardDefinition& reward);
    std::string Text() const; // In words, a line for each thing.

    std::int64_t m_coins = 0;
    std::int64_t m_items = 0;
    std::int64_t m_rare = 0; // Copies of such items.
    std::int64_t m_epic = 0;
};

class OfferContentUI : public Engine::Component
{
public:
    void PopulateOffer(const OfferContent& content);

    static void Describe(Engine::TypeBuilder<OfferContentUI>& type);

private:
    Engine::Task<> LoadIcon(Customization item) const;

    Engine::Ref<UI::SmartText> m_quantityText; // Empty for a single thing.
    Engine::Ref<Engine::UIImage> m_rewardIcon;
    Engine::Ref<Engine::GameObject> m_ownedMark; // On an item that the player has already.
};

// All that a product brings.
class OfferContentGroup : public Engine::Component
{
public:
    void Show(const RewardDefinition& reward) const;

    static void Describe(Engine::TypeBuilder<OfferContentGroup>& type);

private:
    std::vector<Engine::Ref<OfferContentUI>> m_contentUI; // As many of them show as there are contents.
    Engine::Ref<UI::LocaliseSmartText> m_descriptionText; // Of the copies of items; a scene may do without.
};

} // namespace Game
