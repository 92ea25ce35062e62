#pragma once

#include <cstdint>
#include <string_view>

namespace Game
{

// The player's coins.
class IWallet
{
public:
    virtual ~IWallet() = default;
    virtual std::int64_t Coins() const = 0;
    // Analytics learn of it by the source.
    virtual void GiveCoins(std::int32_t count, std::string_view source) = 0;
};

} // namespace Game
