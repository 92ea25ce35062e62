#pragma once

#include "engine/events/Event.h"
#include "game/player/IWallet.h"
#include "game/profile/ProfileValue.h"
#include "game/utils/Enumerations.h"
#include "packages/core/singletondependencyinitialiser/ISingletonInitialiser.h"
#include "packages/core/singletons/Singleton.h"

namespace Game
{

class BalancingManager;
class CourseManager;

// How far a new player is in their first visits: a match, the menu with the store, another match, and the menu again.
class NUFManager : public Core::Singleton<NUFManager>, public Core::ISingletonInitialiser<>
{
public:
    static constexpr int FIRST_GAME = 0;
    static constexpr int FIRST_MENU = 1;
    static constexpr int SECOND_GAME = 2;
    static constexpr int SECOND_MENU = 3;
    static constexpr int NUF_PART_COUNT = 4;
    static constexpr int MAX_PARTS_COMPLETED = 5;

    // Set before it is used; they have to outlive it.
    const BalancingManager* m_balancing = nullptr;
    CourseManager* m_course = nullptr;
    IWallet* m_wallet = nullptr;

    // Brings players along who began with an older version of the flow.
    Engine::Task<bool> Initialise() override;

    // Gives the next match the levels of the current part.
    void SetNUFCourseOverrides() const;

    static int GetCurrentPart();
    static bool GetNUFCompleted() { return GetCurrentPart() >= NUF_PART_COUNT; }
    static void IncrementPartsCompleted();
    // A guided match counts once it is over. For each time when it matters where the player is.
    static void CountGamePlayed();

    static bool ShouldGiveFreeLevel(); // With each of the first matches.

    // A guided match is over, and hasn't been counted yet.
    inline static const ProfileBool GamePlayed{ProfileKind::Note, "GamePlayed"};
    // What the player has seen.
    inline static const ProfileBool RewardsViewed{ProfileKind::Note, "RewardsViewed"};
    inline static const ProfileBool FriendsModeViewed{ProfileKind::Note, "FriendsModeViewed"};
    inline static const ProfileBool ShareClicked{ProfileKind::Note, "ShareClicked"};

    // The first chests are the flow's own: earned ones come in the order of their table, opened ones each have another
    // kind of item.
    static int GetNUFPresentsObtained();
    static void IncrementNUFPresentsObtained();
    static void IncrementNUFChestsBought();
    static bool NextChestBoughtIsNUFChest();
    static CustomizationType NextNUFChestCustomization();

    // To another point of the flow, which OnNUFChanged tells. Ordinary progress doesn't.
    void SkipNUF();
    void ResetNUF();
    void SetNUFPart(int part);
    void ResetFriendsNUF();
    void ResetShareNUF();
    bool NUFSkipped() const { return m_isSkipped; }
    Engine::Event<>& OnNUFChanged() { return m_onNUFChanged; }

    // What is missing: the player can't go on without buying it.
    void AddCoinsForFirstChest() const;

private:
    bool m_isSkipped = false;
    Engine::Event<> m_onNUFChanged;
};

} // namespace Game
