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
    using enum ProfileKind;

public:
    // Whether the player was asked for a name, and has chosen one.
    inline static const ProfileBool PlayerAskedForName{Note, "PlayerAskedForName"};
    inline static const ProfileBool PlayerChangedName{Note, "PlayerChangedName"};

    // Play.
    inline static const ProfileInt TotalGamesPlayed{Note, "TotalGamesPlayed"};
    inline static const ProfileBool HasWatchedOthers{Note, "HasWatchedOthers"}; // After a goal of their own.
    inline static const ProfileBool EmotesEnabled{Note, "EmotesEnabled", true};
    inline static const ProfileInt EmotePage{Note, "EmotePage"};

    // Proves that the player's places in rooms are theirs.
    inline static const ProfileString RoomSecret{Note, "RoomSecret"};

    // Sound.
    inline static const ProfileFloat AudioMusicVolume{Note, "AudioMusicVolume", 1};
    inline static const ProfileFloat AudioSFXVolume{Note, "AudioSFXVolume", 1};
    inline static const ProfileBool AudioMusicMute{Note, "AudioMusicMute"};
    inline static const ProfileBool AudioSFXMute{Note, "AudioSFXMute"};

    // Economy. A chest is won together with experience, and opened for what is in it: these count.
    inline static const ProfileRecords<CurrencyInstance> Currencies{Progress, "Currencies"};
    inline static const ProfileRecords<ChestInstance> ChestInstances{Note, "ChestInstances"};
    inline static const ProfileRecord<ChestInstance> FreeChestInstance{Note, "FreeChestInstance"};
    inline static const ProfileDateTime FreeChestLastSeen{Note, "FreeChestSeen", Core::ToDateTime(0)};
    inline static const ProfileRecords<OfferInstance> ActiveOffers{Note, "ActiveOffersKey"};
    inline static const ProfileBool FirstTimeOfferReceived{Note, "FirstTimeOffer"};
    inline static const ProfileBool PreRegistrationGiftRedeemed{Note, "PreRegistrationRedeemed"};
    inline static const ProfileString CachedInboxMessages{Note, "InboxCache"};

    // The question whether the player likes the game.
    inline static const ProfileBool RateGameBlocked{Note, "RateGameBlocked"};
    inline static const ProfileInt RateGamePlayCount{Note, "RateGamePlayCount", 4};
    inline static const ProfileInt RateGameDelayIndex{Note, "RateGameDelayIndex"};

    // Cosmetic items by id: equipped, owned, unlocked but not announced, and not looked at.
    inline static const ProfileInt CustomizationBallID{Note, "CustomBallID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationBallTrailID{Note, "CustomBallTrailID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationFlagID{Note, "CustomFlagID", Customization::DEFAULT_ID};
    inline static const ProfileInt CustomizationGoalID{Note, "CustomGoalID", Customization::DEFAULT_ID};
    inline static const ProfileIntSet BallsOwned{Progress, "CustomBallsOwnedSet"};
    inline static const ProfileIntSet BallTrailsOwned{Progress, "CustomTrailsOwnedSet"};
    inline static const ProfileIntSet FlagsOwned{Progress, "CustomFlagsOwnedSet"};
    inline static const ProfileIntSet GoalVFXOwned{Progress, "CustomGoalsOwnedSet"};
    inline static const ProfileIntList NewBalls{Note, "CustomizationNewBalls"};
    inline static const ProfileIntList NewBallTrails{Note, "CustomizationNewBallTrails"};
    inline static const ProfileIntList NewFlags{Note, "CustomizationNewFlags"};
    inline static const ProfileIntList NewGoalVFX{Note, "CustomizationNewGoals"};
    inline static const ProfileIntList UnseenBalls{Note, "CustomizationUnseenBalls"};
    inline static const ProfileIntList UnseenBallTrails{Note, "CustomizationUnseenBallTrails"};
    inline static const ProfileIntList UnseenFlags{Note, "CustomizationUnseenFlags"};
    inline static const ProfileIntList UnseenGoalVFX{Note, "CustomizationUnseenGoals"};

    // When the player was last in the game on this phone, by the back-end's clock. None for older versions.
    inline static const ProfileDateTime LastPlayed{Note, "LastPlayed"};
    // Whether the player has won anything yet in a profile, of whatever version.
    static bool HasProgress(const Core::KVSDictionary& profile);

    // Of the back-end. The session authenticates the player. Without one they get another account at the next start.
    static constexpr std::string_view SESSION_KEY = "ORVANE_SESSION";
    static constexpr std::string_view ACCOUNT_ID_KEY = "ORVANE_ID";
    static bool HasAccount() { return PlayerProfile::HasKey(SESSION_KEY); }
    static void ForgetAccount();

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
