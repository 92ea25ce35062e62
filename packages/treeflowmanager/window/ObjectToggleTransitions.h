#pragma once

#include "packages/treeflowmanager/window/IWindowTransition.h"

namespace Flow
{

// Switches an object on or off, at the start or the end of a time that the window waits for.
class ObjectToggleTransition : public Engine::Component, public IWindowTransition
{
public:
    float m_duration = 0.25F;
    bool m_toggleOnStart = true;
    Engine::Ref<Engine::GameObject> m_target;

    bool IsAnimating() const override;
    void Execute(bool onEnter) override;
    void KillAnimation() { m_toggling.Stop(); }
    void OnDestroy() override { KillAnimation(); }

    static void Describe(Engine::TypeBuilder<ObjectToggleTransition>& type);

private:
    Engine::Routine ToggleAtEnd(bool active);

    double m_endTime = 0;
    Engine::RoutineHandle m_toggling;
};

class ObjectToggleTransitionEnter : public ObjectToggleTransition
{
public:
    TransitionType SupportedTransitionType() const override { return TransitionType::Enter; }
    void Init() override {}
    void Skip() override { m_target->SetActive(true); }
};

class ObjectToggleTransitionExit : public ObjectToggleTransition
{
public:
    TransitionType SupportedTransitionType() const override { return TransitionType::Exit; }
    void Init() override {}
    void Skip() override {}
};

} // namespace Flow
