#pragma once

#include "game/screens/flow/RIROPopup.h"
#include "packages/ui/button/SuperToggle.h"

namespace Game
{

// The frame around the main menu and its neighbours, with a tab for each. The tab of the screen that shows is on.
class RIROTitleFramePopup : public RIROPopup
{
public:
    Engine::Ref<UI::SuperToggle> m_customizationToggle;
    Engine::Ref<UI::SuperToggle> m_menuToggle;
    Engine::Ref<UI::SuperToggle> m_storeToggle;

    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    void OnDestroy() override { m_stateChanged.Reset(); }

    static void Describe(Engine::TypeBuilder<RIROTitleFramePopup>& type);

private:
    struct Tab
    {
        UI::SuperToggle* m_toggle;
        const char* m_state; // Named like its trigger.
    };
    std::array<Tab, 3> Tabs() const;
    void ShowState();

    Engine::Subscription<const Flow::FlowContext&> m_stateChanged;
};

} // namespace Game
