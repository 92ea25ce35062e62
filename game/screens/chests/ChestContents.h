#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "game/data/RewardBalancingData.h"
#include "packages/ui/text/SmartText.h"

namespace Game
{

struct ChestDefinition;

// A kind of prize, and how many of it a chest holds.
class ChestContents : public Engine::Component
{
public:
    struct ChestReward
    {
        PrizeType m_type = PrizeType::Boost;
        int m_minimum = 0;
        int m_maximum = 0;

        bool operator==(const ChestReward&) const = default;
    };
    void Populate(const ChestReward& reward);

    static void Describe(Engine::TypeBuilder<ChestContents>& type);

private:
    Engine::Ref<UI::SmartText> m_text;
    Engine::Ref<Engine::UIImage> m_image;
};

// Shows beforehand what may be in a chest.
class ChestContentsGroup : public Engine::Component
{
public:
    void InitializeUI(const ChestDefinition& chest);

    // Copies of items, and items after them, are told together.
    static std::vector<ChestContents::ChestReward> CalculateRewards(const RewardDefinition& reward);

    static void Describe(Engine::TypeBuilder<ChestContentsGroup>& type);

private:
    Engine::Ref<ChestContents> m_prefab;
};

} // namespace Game
