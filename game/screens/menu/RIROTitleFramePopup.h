#pragma once

#include "game/interface/RIROPopup.h"
#include "game/interface/widgets/Badges.h"
#include "game/interface/widgets/RIROSuperButton.h"

namespace Game
{

// The frame around the main menu and its neighbours, with a tab for each. The one of the screen that shows is on.
class RIROTitleFramePopup : public RIROPopup
{
public:
    enum class State
    {
        Customization,
        Menu,
        Store
    };
    // Where the player is, or was last. It is known before the screen itself is entered.
    static State CurrentState();

    Engine::Task<> OnPush(Flow::FlowContext& context) override;

    static void Describe(Engine::TypeBuilder<RIROTitleFramePopup>& type);

private:
    struct Tab
    {
        State m_state;
        RIROSuperToggle* m_toggle;
        std::string_view m_screen; // Named like its trigger.
    };
    std::array<Tab, 3> Tabs() const;
    void Arrive(std::string_view screen);
    void ShowTabs() const;
    void RefreshBadges() const;

    Engine::Ref<RIROSuperToggle> m_customizationToggle;
    Engine::Ref<RIROSuperToggle> m_menuToggle;
    Engine::Ref<RIROSuperToggle> m_storeToggle;
    std::vector<Engine::Ref<ABadgeComponent>> m_badgeComponents;
    // Where the player is yet to come.
    struct Wish
    {
        State m_state;
        bool m_isOnItsWay; // The flow leads there, or back here if that can't be shown.
    };
    std::optional<Wish> m_wish;
};

} // namespace Game
