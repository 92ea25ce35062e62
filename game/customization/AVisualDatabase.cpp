#include "game/customization/AVisualDatabase.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "game/utils/MatchRandom.h"

#include <numeric>

namespace Game
{

namespace
{

const Engine::ApplicationState<bool> s_hiddenElementsVisible;

// From Common to Legendary. Other items aren't found by chance.
constexpr std::array<std::uint32_t, 5> RarityWeights = {3, 10, 7, 4, 1};

int DrawRarity(MatchRandom& random)
{
    std::uint32_t drawn = random.Below(std::accumulate(RarityWeights.begin(), RarityWeights.end(), 0U));
    int rarity = 0;
    for (; drawn >= RarityWeights[std::size_t(rarity)]; ++rarity)
        drawn -= RarityWeights[std::size_t(rarity)];
    return rarity;
}

} // namespace

std::string AVisualDefinition::Name() const
{
    return m_name.empty() ? Engine::Format("{0}~{1}~{2}", m_type, m_rarity, m_id) : m_name;
}

void AVisualDefinition::Visit(Engine::Archive& archive)
{
    archive.Field("m_id", m_id);
    archive.Field("m_name", m_name);
    archive.Field("m_available", m_available);
    archive.Field("m_iconResource", m_iconResource);
}

const AVisualDefinition* AVisualDatabase::GetFromID(std::int32_t id) const
{
    if (id == -1)
        return &Default();
    const auto place = std::size_t(id); // Where most stand.
    if (place < Count() && GetAtIndex(place).m_id == id)
        return &GetAtIndex(place);
    for (std::size_t i = 0; i < Count(); ++i)
    {
        if (GetAtIndex(i).m_id == id)
            return &GetAtIndex(i);
    }
    return nullptr;
}

std::vector<const AVisualDefinition*> AVisualDatabase::GetDefinitions(bool showHidden) const
{
    std::vector<const AVisualDefinition*> definitions;
    for (std::size_t i = 0; i < Count(); ++i)
    {
        const AVisualDefinition& definition = GetAtIndex(i);
        if (definition.m_available || showHidden || HiddenElementsVisible())
            definitions.push_back(&definition);
    }
    return definitions;
}

std::int32_t AVisualDatabase::GetRarityWeightedRandomIDFromSeed(std::uint32_t seed) const
{
    const std::vector<const AVisualDefinition*> definitions = GetDefinitions(false);
    MatchRandom random(seed);
    for (int rarity = DrawRarity(random); rarity >= 0; --rarity)
    {
        std::vector<const AVisualDefinition*> candidates;
        std::ranges::copy_if(
            definitions, std::back_inserter(candidates),
            [rarity](const AVisualDefinition* definition) { return int(definition->m_rarity) == rarity; });
        if (!candidates.empty())
            return candidates[random.Below(std::uint32_t(candidates.size()))]->m_id;
    }
    return -1;
}

std::int32_t AVisualDatabase::GetRandomIDFromSeed(std::uint32_t seed) const
{
    return GetAtIndex(MatchRandom(seed).Below(std::uint32_t(Count()))).m_id;
}

bool& AVisualDatabase::HiddenElementsVisible()
{
    return *s_hiddenElementsVisible;
}

} // namespace Game
