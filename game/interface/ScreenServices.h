#pragma once

#include "game/start/GameManagers.h"

namespace Tutorial
{
class TutorialViewController;
} // namespace Tutorial

namespace Game
{

class GenericMessagePopup;
class IMatchStage;
class IconVisualsData;
class LoadingScreenUI;
class RateGameManager;

// What screens show of the game, and what they ask of it: all of its managers, and what lies over all screens.
struct ScreenServices : GameManagers
{
    IMatchStage& m_stage;
    LoadingScreenUI& m_loadingScreen;
    GenericMessagePopup& m_messages;
    Tutorial::TutorialViewController& m_tutorial;
    const IconVisualsData& m_icons;
    const RateGameManager& m_rating;
};

} // namespace Game
