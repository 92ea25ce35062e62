#pragma once

#include "game/liveservices/Consent.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

namespace Orvane
{
class OrvaneManager;
} // namespace Orvane

namespace Game
{

// Asks the player what the game may tell others.
class RIROConsentManager : public Core::ISingletonInitialiser<>
{
public:
    // Before it starts, if there is one.
    virtual void SetBackEnd(Orvane::OrvaneManager& orvane) = 0;

    virtual Consent GetConsent() const = 0;
    // Whether the law wants the player to confirm a purchase before the phone asks.
    virtual bool IsIAPDisclosureEnabled() const = 0;
    // Where the player may change their mind.
    virtual void OpenManageConsentLink() = 0;
};

} // namespace Game
