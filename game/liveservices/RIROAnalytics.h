#pragma once

#include "engine/text/EnumNames.h"
#include "game/liveservices/Consent.h"
#include "game/liveservices/FunnelStep.h"
#include "game/utils/Enumerations.h"
#include "packages/advertising/mediation/AdMediationSdk.h"
#include "packages/analytics/CallToAction.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"

#include <cstdint>
#include <string_view>

namespace Game
{

// What the makers learn of how people play. Reports are sent in their own time, and never fail for the caller.
class RIROAnalytics : public Core::ISingletonInitialiser<>
{
public:
    // Both are known before it starts. Consent may change.
    virtual void SetOrvaneId(std::int64_t id) = 0;
    virtual void SetConsent(const Consent& consent) = 0;

    // Another profile has taken the player's place, which what was counted for the former one doesn't concern.
    virtual void OnProfileChanged() = 0;

    virtual int GetLevelEndCount() const = 0; // How many levels the player has played to their end, ever.

    // Reports all steps up to this one that weren't reported yet.
    virtual void FunnelNufEvent(FunnelStep step) = 0;

    enum class TrackedMenu
    {
        StoreMenu,
        CustomisationMenu,
        JoinFriendsMenu
    };
    friend constexpr auto EnumNames(TrackedMenu)
    {
        return Engine::NamesBetween<TrackedMenu::StoreMenu, TrackedMenu::JoinFriendsMenu>();
    }
    // The player has come to a menu, or was led there.
    virtual void MenuTracking(bool forced, TrackedMenu menu) = 0;

    using CountType = Telemetry::CountType;
    // What the player has seen or done of the question whether they like the game.
    virtual void RateGame(std::string_view impressionName, CountType countType, std::string_view screenName) = 0;
    // The player has taken a picture of their ball, and has shared it.
    virtual void Share(std::int32_t ballID, std::int32_t flagID, CountType countType) = 0;
    // Of the videos that shorten a chest's timer, and that the free chest is for.
    virtual void SkipTimer(std::string_view chestID, CountType countType) = 0;
    virtual void FreeChest(CountType countType) = 0;
    // Of something that is offered for a while. The type is that of the offer: "Seasonal".
    virtual void
    Offer(std::string_view productID, std::string_view offerType, CountType countType, std::string_view screenName) = 0;

    enum class EquipFrom
    {
        Menu,
        Unlock // As soon as the player had it.
    };
    friend constexpr auto EnumNames(EquipFrom) { return Engine::NamesBetween<EquipFrom::Menu, EquipFrom::Unlock>(); }
    // The player wears a cosmetic item, or doesn't any more.
    virtual void
    EquipCustomisation(bool equipped, EquipFrom equipFrom, std::string_view name, CustomizationType type) = 0;

    // What coins went for, and how many are left.
    virtual void ChestPurchase(std::string_view chestType, std::int64_t price, std::int64_t balance) = 0;
    virtual void SpeedUpChest(std::string_view chestType, std::int64_t price, std::int64_t balance) = 0;

    // An advert begins, and ends after so many seconds.
    virtual void AdTrackingStart(std::string_view adPurpose) = 0;
    virtual void AdTrackingEnd(std::string_view adPurpose, bool skipped, int viewTime) = 0;
    // The makers were paid for an advert.
    virtual void AdImpression(const Adverts::AdMediationListener::Impression& impression) = 0;
};

} // namespace Game
