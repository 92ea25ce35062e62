#pragma once

#include <cstdint>

namespace Game
{

// The player's coins.
class IWallet
{
public:
    virtual ~IWallet() = default;
    virtual std::int64_t Coins() const = 0;
    virtual void AddCoins(std::int64_t count) = 0;
};

} // namespace Game
