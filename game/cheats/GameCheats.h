#pragma once

#include "game/cheats/CheatsConfirmationPopup.h"
#include "packages/ui/cheats/Cheats.h"
#include "packages/ui/debug/FPSCounter.h"

#include <optional>

namespace Game
{

class BoostManager;
class Economy;
class NUFManager;
class OfferManager;
class RIROSimulation;
class SeasonConfig;

// What the cheats change. All have to outlive the menu.
struct CheatedGame
{
    Economy& m_economy;
    BoostManager& m_boosts;
    NUFManager& m_newUsers;
    RIROSimulation& m_simulation;
    SeasonConfig& m_seasons;
    OfferManager* m_offers; // None without a back-end.
};

// The game's entries in the developers' menu.
class GameCheats : public Engine::Component, public UI::HasCheats
{
public:
    // Once. From then on the menu can be opened, see UI::CheatSystemControl.
    static void OfferMenu(const CheatedGame& game);

    std::vector<UI::Cheat> Cheats() override;
    static void Describe(Engine::TypeBuilder<GameCheats>& type);

private:
    std::vector<UI::Cheat> PlayerCheats();
    std::vector<UI::Cheat> MatchCheats();
    std::vector<UI::Cheat> SeasonCheats();

    Engine::Ref<CheatsConfirmationPopup> m_confirmation;
    Engine::Ref<UI::FPSCounter> m_frameRate;
    std::optional<CheatedGame> m_game;
};

} // namespace Game
