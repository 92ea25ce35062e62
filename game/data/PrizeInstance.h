#pragma once

#include "game/utils/Enumerations.h"

#include <string>

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// One prize that the player gets.
struct PrizeInstance
{
    static constexpr std::int32_t NONE = -1;

    PrizeType m_type = PrizeType::Customisation;
    std::int32_t m_data = NONE;          // A boost's type, or the kind of a cosmetic item,
    std::int32_t m_secondaryData = NONE; // and its id.
    std::int32_t m_quantity = 0;
    std::string m_analyticsText = {};

    void Visit(Engine::Archive& archive);
};

} // namespace Game
