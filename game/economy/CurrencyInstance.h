#pragma once

#include "game/utils/Enumerations.h"

namespace Engine
{
class Archive;
} // namespace Engine

namespace Game
{

// How much the player has of a currency. It never falls below nothing.
class CurrencyInstance
{
public:
    CurrencyInstance() = default;
    CurrencyInstance(CurrencyTypes currencyType, std::int64_t currencyValue)
        : m_currencyValue(currencyValue),
          m_currencyType(currencyType)
    {
    }

    CurrencyTypes CurrencyType() const { return m_currencyType; }
    std::int64_t CurrencyValue() const { return m_currencyValue; }

    // A negative amount takes away what is there of it.
    void AddCurrency(std::int64_t currencyToAdd);
    // False, and without effect, when there isn't so much.
    bool TrySpendCurrency(std::int64_t spendAmount);

    void Visit(Engine::Archive& archive);

private:
    std::int64_t m_currencyValue = 0;
    CurrencyTypes m_currencyType = CurrencyTypes::NONE;
};

} // namespace Game
