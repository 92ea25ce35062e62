#pragma once

#include "packages/treeflowmanager/window/LoadingScreen.h"
#include "packages/ui/text/LocaliseText.h"

namespace Game
{

// Covers the game's start, and tells what is going on.
class RIROLoadingScreen : public Flow::LoadingScreen
{
public:
    Engine::Ref<UI::LocaliseSmartText> m_localiseSmartText;

    void OnUpdate() override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<RIROLoadingScreen>& type);

protected:
    void OnShow(const Flow::FlowContext& context) override;

private:
    void BootOnTextChanged();

    Engine::Subscription<> m_textChanged;
    bool m_isLeaving = false;
    float m_shownProgress = 0; // Follows the real one, which goes by jumps.
};

} // namespace Game
