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
    // Lets the player change their mind, if there may be anything to choose.
    virtual bool HasChoices() const = 0;
    virtual void OpenManageConsentLink() = 0;

    // Pages: what the makers do with data, and where the player sees and deletes their own.
    virtual void OpenPrivacyPolicyLink() = 0;
    virtual void OpenManageDataLink() = 0;
};

} // namespace Game
