#pragma once

#include "engine/events/Event.h"
#include "game/profile/Customization.h"
#include "game/profile/ProfileValue.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/core/text/DateTimeExtensions.h"

namespace Game
{

class ChestInstance;
class CurrencyInstance;
class OfferInstance;

// What the game keeps in the player's profile. The one object of this class saves at the end of every frame in which
// something changed, so it has to live for the whole run. When the game is paused or quits, all is on the disk before
// it goes on.
class RIROSave : public Core::Singleton<RIROSave>
{
public:
    // Whether the player was asked for a name, and has chosen one.
    inline static const ProfileBool PlayerAskedForName{"PlayerAskedForName"};
    inline static const ProfileBool PlayerChangedName{"PlayerChangedName"};

    // Play.
    inline static const ProfileInt TotalGamesPlayed{"TotalGamesPlayed"};
    inline static const ProfileBool HasWatchedOthers{"HasWatchedOthers"}; // After a goal of their own.
    inline static const ProfileBool EmotesEnabled{"EmotesEnabled", true};
    inline static const ProfileInt EmotePage{"EmotePage"};

    // Proves that the player's places in rooms are theirs.
    inline static const ProfileString RoomSecret{"RoomSecret"};

    // Sound.
    inline static const ProfileFloat AudioMusicVolume{"AudioMusicVolume", 1};
    inline static const ProfileFloat AudioSFXVolume{"AudioSFXVolume", 1};
    inline static const ProfileBool AudioMusicMute{"AudioMusicMute"};
    inline static const ProfileBool AudioSFXMute{"AudioSFXMute"};

    // Economy.
    inline static const ProfileRecords<CurrencyInstance> Currencies{"Currencies"};
    inline static const ProfileRecords<ChestInstance> ChestInstances{"ChestInstances"};
    inline static const ProfileRecord<ChestInstance> FreeChestInstance{"FreeChestInstance"};
    inline static const ProfileDateTime FreeChestLastSeen{"FreeChestSeen", Core::ToDateTime(0)};
    inline static const ProfileRecords<OfferInstance> ActiveOffers{"ActiveOffersKey"};
    inline static const ProfileBool FirstTimeOfferReceived{"FirstTimeOffer"};
    inline static const ProfileBool PreRegistrationGiftRedeemed{"PreRegistrationRedeemed"};
    inline static const ProfileString CachedInboxMessages{"InboxCache"};

    // The question whether the player likes the game.
    inline static const ProfileBool RateGameBlocked{"RateGameBlocked"};
    inline static const ProfileInt RateGamePlayCount{"RateGamePlayCount", 4};
    inline static const ProfileInt RateGameDelayIndex{"RateGameDelayIndex"};

    // Cosmetic items by id: equipped, owned, unlocked but not announced, and not looked at.
    inline static const ProfileInt CustomizationBallID{"CustomBallID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationBallTrailID{"CustomBallTrailID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationFlagID{"CustomFlagID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationGoalID{"CustomGoalID", Customization::DEFAULT_ID};
    inline static const ProfileIntSet BallsOwned{"CustomBallsOwnedSet"};
    inline static const ProfileIntSet BallTrailsOwned{"CustomTrailsOwnedSet"};
    inline static const ProfileIntSet FlagsOwned{"CustomFlagsOwnedSet"};
    inline static const ProfileIntSet GoalVFXOwned{"CustomGoalsOwnedSet"};
    inline static const ProfileIntList NewBalls{"CustomizationNewBalls"};
    inline static const ProfileIntList NewBallTrails{"CustomizationNewBallTrails"};
    inline static const ProfileIntList NewFlags{"CustomizationNewFlags"};
    inline static const ProfileIntList NewGoalVFX{"CustomizationNewGoals"};
    inline static const ProfileIntList UnseenBalls{"CustomizationUnseenBalls"};
    inline static const ProfileIntList UnseenBallTrails{"CustomizationUnseenBallTrails"};
    inline static const ProfileIntList UnseenFlags{"CustomizationUnseenFlags"};
    inline static const ProfileIntList UnseenGoalVFX{"CustomizationUnseenGoals"};

    // How many spare copies of an item the player has. Emotes have none.
    static std::int32_t GetDuplicates(Customization customization);
    static void SetDuplicates(Customization customization, std::int32_t value);
    static void ClearDuplicates(Customization customization);
    static std::set<Customization> GetCustomizationsWithDuplicates();

    static std::int32_t GetBoost(BoostType type);
    static void SaveBoost(BoostType type, std::int32_t quantity);
    // The new quantity.
    static std::int32_t AddBoost(BoostType type, std::int32_t amount);

    // The level, and the experience within it. Saving a lower one is refused with a warning, unless it is forced.
    static std::int32_t GetPlayerLevel();
    static std::int32_t GetPlayerStars();
    static void SavePlayerLevel(std::int32_t playerLevel, bool forceLevelChange);
    static void SavePlayerStars(std::int32_t playerStars, bool forceXPChange);
    // After a level-up: a new level begins with less experience than the last one ended with.
    static void SaveLevelUp(std::int32_t playerLevel, std::int32_t playerStars);

    // Whether what the player does can't be kept now. It is tried again and again, and the game goes on meanwhile.
    static bool IsDiskFull();

    void OnWake() override;
    void OnDestroy() override;
    void OnPause(bool paused) override;
    void OnQuit() override { SaveNow(); }

private:
    void SaveChanges();
    static void SaveNow();

    Engine::HandlerId m_frameEnd;
    std::optional<double> m_retryTime; // After a failure, in seconds of the application's run.
};

} // namespace Game
