#pragma once

#include "game/interface/RIROFlowManager.h"
#include "packages/audio/AudioEventGuid.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

// The base of the game's screens and popups. It stands before the window on a root object of its state's scene.
class RIROPopup : public Engine::Component, public Flow::IStateEnterHandler, public Flow::IStatePushHandler
{
public:
    // The screen that a part of the interface belongs to.
    static RIROPopup& Of(const Engine::Component& part);
    // Another part of it; null when it has none.
    template<class T>
    T* Find() const
    {
        return GetGameObject().GetComponentInChildren<T>(true);
    }

    // These are there from the push on, before anything of the screen shows.
    RIROFlowManager& Flow() const { return *m_flow; }
    const ScreenServices& Game() const { return m_flow->Game(); }

    // What overrides this calls it first.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For buttons. Somebody who presses twice closes only this one, not what lies below it, too.
    virtual void ClosePopup();

    static void Describe(Engine::TypeBuilder<RIROPopup>& type);

private:
    Sounds::AudioEventGuid m_onPushAudio;
    Sounds::AudioEventGuid m_onEnterAudio;
    Sounds::AudioEventGuid m_onExitAudio; // Of a popup that closes itself.

    RIROFlowManager* m_flow = nullptr;
    const Flow::FlowContext* m_transition = nullptr; // The running one, or the last.
    const Flow::FlowState* m_state = nullptr;        // That the player sees with this popup.
    bool m_closesOnceOpen = false;
};

// What the screens tell each other.
class UIRefreshCallbacks
{
public:
    UIRefreshCallbacks() = delete;

    // Each screen with a tab raises it when it is entered, so that the frame around them shows what is new.
    static Engine::Event<>& OnMainMenuRefresh();
    // The player wears something else.
    static Engine::Event<>& OnCustomizationChanged();
    // Other items are looked at, or fewer are unseen.
    static Engine::Event<>& OnCustomizationTabChanged();
};

} // namespace Game
