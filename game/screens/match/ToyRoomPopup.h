#pragma once

#include "game/screens/flow/RIROPopup.h"

namespace Game
{

// Holds the room of a match, from the lobby to the last results: joins it, and leads back to the menu when it is lost.
class ToyRoomPopup : public RIROPopup, public Flow::IStatePopHandler
{
public:
    // With a ToyRoomController::JoinRoomContext.
    Engine::Task<> OnPush(Flow::FlowContext& context) override;
    Engine::Task<> OnPop(Flow::FlowContext& context) override;
    void OnDestroy() override { m_loadMenu.Reset(); }

    static void Describe(Engine::TypeBuilder<ToyRoomPopup>& type) { type.Base<RIROPopup>(); }

private:
    Engine::Task<> LoadMenuAsync(bool manualDisconnect);

    Engine::Subscription<bool> m_loadMenu;
};

} // namespace Game
