#pragma once

#include "engine/ui/graphics/UIImage.h"
#include "packages/ui/text/SmartText.h"

#include <span>

namespace Game
{

// A player as a list shows them.
struct ListedPlayer
{
    std::string m_name;
    int m_slot = -1; // Which gives the colour; -1 for a place that is free.
    bool m_isLocal = false;
    std::string m_place{};
    std::string m_gained{};
    std::string m_score{};

    bool operator==(const ListedPlayer&) const = default;
};

class LeaderboardRow : public Engine::Component
{
public:
    void Show(const ListedPlayer& player);

    static void Describe(Engine::TypeBuilder<LeaderboardRow>& type);

private:
    Engine::Ref<Engine::UIImage> m_colour;
    Engine::Ref<Engine::GameObject> m_localBack;
    Engine::Ref<UI::SmartText> m_place;
    Engine::Ref<UI::SmartText> m_name;
    Engine::Ref<UI::SmartText> m_gained;
    Engine::Ref<UI::SmartText> m_score;
};

// Lists players in rows below its object.
class LeaderboardUI : public Engine::Component
{
public:
    void Show(std::span<const ListedPlayer> players);

    static void Describe(Engine::TypeBuilder<LeaderboardUI>& type);

private:
    Engine::Ref<LeaderboardRow> m_row; // The template.
    std::vector<LeaderboardRow*> m_rows;
};

} // namespace Game
