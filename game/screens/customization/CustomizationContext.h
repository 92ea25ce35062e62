#pragma once

namespace Game
{

// What the trigger "Customization" may bring.
class ICustomizationContext
{
public:
    virtual ~ICustomizationContext() = default;
    virtual bool CustomizationScreen_Forced() const = 0; // A guide has led the player here.
};

} // namespace Game
