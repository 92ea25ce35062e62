#pragma once

namespace Game
{

// What the trigger "Store" may bring.
class IStoreContext
{
public:
    virtual ~IStoreContext() = default;
    virtual bool StorePopup_Forced() const = 0; // The player didn't ask for it.
};

} // namespace Game
