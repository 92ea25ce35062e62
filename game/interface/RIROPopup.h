#pragma once

#include "game/interface/RIROFlowManager.h"
#include "packages/audio/AudioEventGuid.h"
#include "packages/treeflowmanager/behaviours/Handlers.h"

namespace Game
{

// The base of the game's screens and popups. In a state's scene it is a component of the same root object as the
// Flow::Window, and is listed before it, so that the screen is filled in before the window shows it.
class RIROPopup : public Engine::Component, public Flow::IStateEnterHandler, public Flow::IStatePushHandler
{
public:
    // The screen that a part of the interface belongs to. An error when the part is on none.
    static RIROPopup& Of(const Engine::Component& part);
    // A component anywhere on this screen, also a hidden one. Null when there is none.
    template<class T>
    T* Find() const
    {
        return GetGameObject().GetComponentInChildren<T>(true);
    }

    // Both only from OnPush on, which comes before anything of the screen shows.
    RIROFlowManager& Flow() const { return *m_flow; }
    const ScreenServices& Game() const { return m_flow->Game(); }

    // Overrides call this first.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnEnter(Flow::FlowContext& context) override;

    // For buttons. While the popup is still opening it closes as soon as it is open. Once it is closing, further
    // presses do nothing: they would close the screen below.
    virtual void ClosePopup();

    // For buttons: opens another popup over this screen, unless one is coming already. A press is too late then.
    void OpenPopup(std::string trigger, Flow::UserData context) const;

    static void Describe(Engine::TypeBuilder<RIROPopup>& type);

protected:
    // It has led to what it was opened for, which takes its place.
    void GiveWay() const;

private:
    Sounds::AudioEventGuid m_onPushAudio;
    Sounds::AudioEventGuid m_onEnterAudio;
    Sounds::AudioEventGuid m_onExitAudio; // Of a popup that closes itself.

    RIROFlowManager* m_flow = nullptr;
    const Flow::FlowContext* m_transition = nullptr; // The flow's running transition, or its last.
    const Flow::FlowState* m_state = nullptr;        // The active one while this popup is open.
    bool m_closesOnceOpen = false;                   // Its button was pressed too early.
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
