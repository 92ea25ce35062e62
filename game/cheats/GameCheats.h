#pragma once

#include "game/cheats/CheatsConfirmationPopup.h"
#include "game/cheats/MatchOverlay.h"
#include "game/data/ChestTables.h"
#include "game/followers/MatchRecorder.h"
#include "game/start/GameManagers.h"
#include "packages/ui/cheats/Cheats.h"
#include "packages/ui/debug/FPSCounter.h"

#include <optional>

namespace Game
{

class IPopups;

// The game's entries in the developers' menu.
class GameCheats : public Engine::Component, public UI::HasCheats
{
public:
    // Once, for a game that outlives it. From then on the menu can be opened, see UI::CheatSystemControl.
    static void OfferMenu(const GameManagers& game, IPopups& screens);

    std::vector<UI::Cheat> Cheats() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<GameCheats>& type);

private:
    std::vector<UI::Cheat> PlayerCheats();
    Engine::Task<> ForgetPlayer();
    std::vector<UI::Cheat> MatchCheats();
    std::vector<UI::Cheat> SeasonCheats();
    std::vector<UI::Cheat> RecordingCheats();
    void Record(bool isOn);
    std::string AskForSave();
    std::string OpenStoreChest(ChestDefinition::ChestType type);

    Engine::Ref<CheatsConfirmationPopup> m_confirmation;
    Engine::Ref<UI::FPSCounter> m_frameRate;
    Engine::Ref<MatchOverlay> m_matchOverlay;
    Engine::Ref<Engine::GameObject> m_recordingIndicator;
    std::optional<GameManagers> m_game;
    std::optional<MatchRecorder> m_recorder;
    IPopups* m_screens = nullptr;
};

} // namespace Game
