#pragma once

#include "game/utils/AbsentService.h"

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

class NoWallet : public IWallet, private AbsentService
{
public:
    NoWallet() : AbsentService("Coins") {}
    std::int64_t Coins() const override { return 0; }
    void AddCoins(std::int64_t /*count*/) override { SayOnce(); }
};

} // namespace Game
