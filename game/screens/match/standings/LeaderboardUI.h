#pragma once

#include "engine/text/EnumNames.h"
#include "game/screens/match/standings/LeaderboardIndexComponent.h"

namespace Game
{

// A board: a row for every player that a match can have. Rows that stand below it already are used first.
class LeaderboardUI : public Engine::Component
{
public:
    enum class LeaderboardUIType
    {
        None = 0,
        Spectating = 1,
        Running = 2, // While the level is played.
        Tally = 3,   // After it, with the points that it gave.
        Final = 4    // Of the whole match.
    };
    friend constexpr auto EnumNames(LeaderboardUIType)
    {
        return Engine::NamesBetween<LeaderboardUIType::None, LeaderboardUIType::Final>();
    }

    void Initialise(int maxPlayers);

    LeaderboardUIType Type() const { return m_type; }
    // Null when the local player isn't on the board.
    LeaderboardIndexComponent* GetLocalPlayerIndexComponent() const;

    static void Describe(Engine::TypeBuilder<LeaderboardUI>& type);

private:
    LeaderboardUIType m_type = LeaderboardUIType::Spectating;
    Engine::Ref<LeaderboardIndexComponent> m_row; // The template.
    Engine::Ref<Engine::Transform> m_container;   // Where its copies go.
    std::vector<LeaderboardIndexComponent*> m_components;
};

} // namespace Game
