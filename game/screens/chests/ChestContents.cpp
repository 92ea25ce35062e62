/*
 * Lists the kinds of prize in a chest, with their amounts. ChestContentsGroup looks up the chest's
 * reward, sums its prizes into lines and creates a ChestContents for each line that can hold
 * something, which then fills in its own icon and text.
 */
#include "game/screens/chests/ChestContents.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "game/data/BalancingManager.h"
#include "game/economy/IconVisualsData.h"
#include "game/interface/RIROPopup.h"

namespace Game
{

using ChestReward = ChestContents::ChestReward;

namespace
{
const Engine::RegisteredType<ChestContents> s_contents;
const Engine::RegisteredType<ChestContentsGroup> s_group;
} // namespace

// Lines are added and none removed, so a second call on the same group would show them twice. An
// unknown reward leaves the group as it is.
void ChestContentsGroup::InitializeUI(const ChestDefinition& chest)
{
    const ScreenServices& game = RIROPopup::Of(*this).Game();
    const RewardDefinition* reward = game.m_balancing.Get<RewardBalancingData>().GetReward(chest.m_rewardID);
    if (!reward)
        return;
    for (const ChestReward& line : CalculateRewards(*reward))
        if (line.m_maximum > 0)
            Engine::Instantiate(*m_prefab, &GetTransform()).Populate(line);
}

// A line of whole items stands alone until copies join it.
std::vector<ChestReward> ChestContentsGroup::CalculateRewards(const RewardDefinition& reward)
{
    const auto counted = [](PrizeType type) { return type == PrizeType::Customisation ? PrizeType::Duplicate : type; };
    std::vector<ChestReward> lines;
    for (const PrizeDefinition& prize : reward.m_prizes)
    {
        // Only the type of the existing line goes through counted, not that of the prize.
        // Customisation 1-1 followed by Duplicate 10-20 gives one Duplicate line of 11-21, while a
        // Customisation prize always starts a line of its own.
        const auto line =
            std::ranges::find(lines, prize.m_type, [&](const ChestReward& each) { return counted(each.m_type); });
        if (line == lines.end())
            lines.push_back({prize.m_type, prize.m_minQuantity, prize.m_maxQuantity});
        else
            *line = {prize.m_type, line->m_minimum + prize.m_minQuantity, line->m_maximum + prize.m_maxQuantity};
    }
    return lines;
}

void ChestContents::Populate(const ChestReward& reward)
{
    m_image->SetSprite(RIROPopup::Of(*this).Game().m_icons.GetRewardIcon(int(reward.m_type)));
    // A fixed amount of 5 reads "+5", a range from 5 to 10 reads "5-10".
    m_text->SetText(
        reward.m_minimum == reward.m_maximum ? Engine::Format("+{0}", reward.m_minimum)
                                             : Engine::Format("{0}-{1}", reward.m_minimum, reward.m_maximum));
}

void ChestContents::Describe(Engine::TypeBuilder<ChestContents>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestContents::m_text, &ChestContents::m_image>();
}

void ChestContentsGroup::Describe(Engine::TypeBuilder<ChestContentsGroup>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ChestContentsGroup::m_prefab>();
}

} // namespace Game
