#pragma once

#include "engine/text/EnumNames.h"

// What the match, the economy, the saved data and the screens all speak of. Saved records and the content hold these
// values by name and by number: neither may change.
namespace Game
{

enum class GameMode : int
{
    Endless = 0,
    BestOf = 1,
    NUF = 2, // The guided match of the new-user flow.
    FriendsBestOf = 3
};
constexpr auto EnumNames(GameMode)
{
    return Engine::NamesBetween<GameMode::Endless, GameMode::FriendsBestOf>();
}

enum class BoostType : int
{
    None = 0,
    Speed = 1,
    Wings = 2,
    Bounce = 3,
    MAX // One past the last boost.
};
constexpr auto EnumNames(BoostType)
{
    return Engine::NamesBetween<BoostType::None, BoostType::MAX>();
}

// None isn't among them.
inline constexpr auto AllBoosts = []
{
    std::array<BoostType, std::size_t(BoostType::MAX) - 1> boosts{};
    std::ranges::generate(boosts, [next = 1]() mutable { return BoostType(next++); });
    return boosts;
}();

// Something for each boost.
template<class T>
struct PerBoost
{
    std::array<T, AllBoosts.size()> m_values{};

    // A std::out_of_range for what is no boost.
    T& operator[](BoostType boost) { return m_values.at(std::size_t(boost) - 1); }
    const T& operator[](BoostType boost) const { return m_values.at(std::size_t(boost) - 1); }
    bool operator==(const PerBoost&) const = default;
};
using BoostCounts = PerBoost<std::int32_t>;

enum class PrizeType : int
{
    Customisation = 0,
    Duplicate = 1,
    Boost = 2,
    SoftCurrency = 3,
    PlayerLevel = 4,
    PlayerXP = 5
};
constexpr auto EnumNames(PrizeType)
{
    return Engine::NamesBetween<PrizeType::Customisation, PrizeType::PlayerXP>();
}

enum class CurrencyTypes : int
{
    NONE = 0,
    PREMIUM = 1 // The coins.
};
constexpr auto EnumNames(CurrencyTypes)
{
    return Engine::NamesBetween<CurrencyTypes::NONE, CurrencyTypes::PREMIUM>();
}

enum class CustomizationType : int
{
    Balls = 0,
    Flags = 1,
    Trails = 2,
    GoalVFX = 3,
    Emotes = 4
};
constexpr auto EnumNames(CustomizationType)
{
    return Engine::NamesBetween<CustomizationType::Balls, CustomizationType::Emotes>();
}

enum class CustomizationRarity : int
{
    Common = 0,
    Uncommon = 1,
    Rare = 2,
    Epic = 3,
    Legendary = 4,
    Bundle = 5,
    BattlePass = 6,
    Exclusive = 7
};
constexpr auto EnumNames(CustomizationRarity)
{
    return Engine::NamesBetween<CustomizationRarity::Common, CustomizationRarity::Exclusive>();
}

enum class BotMode : int
{
    Normal = 0,
    NoBots = 1,
    OnlyBots = 2
};
constexpr auto EnumNames(BotMode)
{
    return Engine::NamesBetween<BotMode::Normal, BotMode::OnlyBots>();
}

} // namespace Game
