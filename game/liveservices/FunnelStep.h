#pragma once

namespace Game
{

// The milestones of a player's first visits, in their order. A and B are the two guided matches.
enum class FunnelStep
{
    Boot = 1,
    FirstLoad = 2,
    PartABegins = 3,
    TutorialA1Dismiss = 5,
    TutorialA2Dismiss = 9,
    TutorialA3Dismiss = 13,
    PartAEnds = 16,
    MenuA = 17,
    EnteredStoreFirstCrate = 18,
    PurchaseFirstCrate = 19,
    ReturnToMenuA = 20,
    NameEntryPopup = 21,
    NameEntered = 22,
    GameplayTutorialDismiss = 23,
    PartBBegins = 24,
    TutorialB1Dismiss = 26,
    TutorialB2Dismiss = 32,
    TutorialB3Dismiss = 38,
    PartBEnds = 53,
    MenuB = 54
};

} // namespace Game
