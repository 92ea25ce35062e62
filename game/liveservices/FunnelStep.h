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
    ScoreboardB1Begins = 29,
    ScoreboardB1Ends = 30,
    TutorialB2Dismiss = 32,
    ScoreboardB2Begins = 35,
    ScoreboardB2Ends = 36,
    TutorialB3Dismiss = 38,
    ScoreboardB3Begins = 41,
    ScoreboardB3Ends = 42,
    ScoreboardB4Begins = 46,
    ScoreboardB4Ends = 47,
    ScoreboardB5Begins = 51,
    ScoreboardB5Ends = 52,
    PartBEnds = 53,
    MenuB = 54
};

} // namespace Game
