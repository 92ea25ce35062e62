#include "game/screens/match/standings/LeaderboardUIControlComponent.h"

#include "engine/objects/Values.h"
#include "game/customization/VisualDataManager.h"
#include "game/interface/RIROFlowManager.h"
#include "game/match/RIROSimulation.h"
#include "game/online/RealtimeManager.h"
#include "game/profile/RIROSave.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LeaderboardInformationComposite> s_standings;
const Engine::RegisteredType<EmoteInformationComposite> s_emotes;
const Engine::RegisteredType<LeaderboardUIControlComponent> s_control;
} // namespace

void LeaderboardUIControlComponent::Initialise(const ScreenServices& game)
{
    m_game = &game;
    if (!m_informationComposite)
        Core::Log::Exception(
            LogID::LEADERBOARD, "Leaderboard controller is missing an information composite! UI will not work!");
    for (const auto& board : m_leaderboards)
        board->Initialise(int(game.m_simulation.GetMatch().Balls().size()));
    Listen(game.m_realtime.OnPacketReceived(), [this](const RIROPacket& packet) { ShowEmote(packet); });
}

void LeaderboardUIControlComponent::Display(LeaderboardUI::LeaderboardUIType type)
{
    Standings standings = Standings::Of(*m_game);
    if (m_informationComposite && m_shown != standings)
        m_informationComposite->Show(m_shown.emplace(std::move(standings)));
    for (const auto& board : m_leaderboards)
        board->GetGameObject().SetActive(board->Type() == type);
}

LeaderboardIndexComponent* LeaderboardUIControlComponent::GetLocalPlayerLeaderboardIndexComponent() const
{
    const auto shown =
        std::ranges::find_if(m_leaderboards, [](const auto& board) { return board->IsActiveAndEnabled(); });
    return shown == m_leaderboards.end() ? nullptr : (*shown)->GetLocalPlayerIndexComponent();
}

void LeaderboardUIControlComponent::ShowEmote(const RIROPacket& packet)
{
    if (packet.m_code != PacketCodes::Emote || !packet.m_sender || !RIROSave::EmotesEnabled.Get())
        return;
    if (const EmoteDefinition* emote = m_game->m_visuals.Get<EmoteVisualDatabase>().GetFromID(packet.m_data.m_id))
        m_emojiInformationComposite->Show({packet.m_sender->m_orvaneId, *emote});
}

void LeaderboardInformationComposite::Describe(Engine::TypeBuilder<LeaderboardInformationComposite>& type)
{
    type.Base<Engine::Component>();
}

void EmoteInformationComposite::Describe(Engine::TypeBuilder<EmoteInformationComposite>& type)
{
    type.Base<Engine::Component>();
}

const Engine::Transform* LeaderboardUIControlComponent::XPStarOrigin() const
{
    const LeaderboardIndexComponent* row = GetLocalPlayerLeaderboardIndexComponent();
    return row ? &row->XPStarOrigin() : nullptr;
}

void LeaderboardUIControlComponent::Describe(Engine::TypeBuilder<LeaderboardUIControlComponent>& type)
{
    type.Base<Engine::Component>();
    type.Fields<
        &LeaderboardUIControlComponent::m_informationComposite,
        &LeaderboardUIControlComponent::m_emojiInformationComposite, &LeaderboardUIControlComponent::m_leaderboards>();
}

} // namespace Game
