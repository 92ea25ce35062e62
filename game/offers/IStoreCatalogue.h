#pragma once

#include "game/utils/AbsentService.h"

#include <string_view>

namespace Game
{

// What the store sells.
class IStoreCatalogue
{
public:
    virtual ~IStoreCatalogue() = default;
    // Until then, nothing is known of any product.
    virtual bool IsLoaded() const = 0;
    // Not what it doesn't know, and not what the player has bought for good.
    virtual bool Sells(std::string_view productID) const = 0;
    // Somebody is still to pay for it, or it is on its way to the player.
    virtual bool IsOrdered(std::string_view productID) const = 0;
};

class NoStoreCatalogue : public IStoreCatalogue, private AbsentService
{
public:
    NoStoreCatalogue() : AbsentService("Products of the store") {}
    bool IsLoaded() const override
    {
        SayOnce();
        return false;
    }
    bool Sells(std::string_view /*productID*/) const override { return false; }
    bool IsOrdered(std::string_view /*productID*/) const override { return false; }
};

} // namespace Game
