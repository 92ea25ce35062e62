#include "game/screens/match/standings/LeaderboardUI.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"

namespace Game
{

namespace
{
const Engine::RegisteredType<LeaderboardUI> s_type;
} // namespace

void LeaderboardUI::Initialise(int maxPlayers)
{
    m_components = GetGameObject().GetComponentsInChildren<LeaderboardIndexComponent>(true);
    while (int(m_components.size()) < maxPlayers)
        m_components.push_back(&Engine::Instantiate(*m_row, m_container ? m_container.Get() : &GetTransform()));
    for (std::size_t i = 0; i < m_components.size(); ++i)
        m_components[i]->SetIndex(int(i));
}

LeaderboardIndexComponent* LeaderboardUI::GetLocalPlayerIndexComponent() const
{
    const auto found = std::ranges::find_if(m_components, &LeaderboardIndexComponent::IsLocal);
    return found == m_components.end() ? nullptr : *found;
}

void LeaderboardUI::Describe(Engine::TypeBuilder<LeaderboardUI>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LeaderboardUI::m_type, &LeaderboardUI::m_row, &LeaderboardUI::m_container>();
}

} // namespace Game
