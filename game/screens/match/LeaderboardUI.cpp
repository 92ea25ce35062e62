#include "game/screens/match/LeaderboardUI.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "game/utils/BallHelpers.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LeaderboardRow> s_row;
const Engine::RegisteredType<LeaderboardUI> s_board;
} // namespace

void LeaderboardRow::Show(const ListedPlayer& player)
{
    constexpr Engine::Colour Free{0.79F, 0.83F, 0.88F, 1};
    m_colour->SetColour(player.m_slot < 0 ? Free : BallHelpers::GetColorForPlayer(player.m_slot + 1));
    m_localBack->SetActive(player.m_isLocal);
    m_name->SetText(UI::SmartTextParser::Escape(player.m_name));
    m_place->SetText(player.m_place);
    m_gained->SetText(player.m_gained);
    m_score->SetText(player.m_score);
}

void LeaderboardUI::Show(std::span<const ListedPlayer> players)
{
    while (m_rows.size() < players.size())
        m_rows.push_back(&Engine::Instantiate(*m_row, &GetTransform()));
    for (std::size_t i = 0; i < m_rows.size(); ++i)
    {
        m_rows[i]->GetGameObject().SetActive(i < players.size());
        if (i < players.size())
            m_rows[i]->Show(players[i]);
    }
}

void LeaderboardRow::Describe(Engine::TypeBuilder<LeaderboardRow>& type)
{
    type.Base<Engine::Component>();
    type.Field<&LeaderboardRow::m_colour>("m_colour");
    type.Field<&LeaderboardRow::m_localBack>("m_localBack");
    type.Field<&LeaderboardRow::m_place>("m_place");
    type.Field<&LeaderboardRow::m_name>("m_name");
    type.Field<&LeaderboardRow::m_gained>("m_gained");
    type.Field<&LeaderboardRow::m_score>("m_score");
}

void LeaderboardUI::Describe(Engine::TypeBuilder<LeaderboardUI>& type)
{
    type.Base<Engine::Component>();
    type.Field<&LeaderboardUI::m_row>("m_row");
}

} // namespace Game
