/*
 * Carries out the tutorial steps that change what is on screen, each with a single change inside
 * PerformInstant. Switching an object or a control needs the target itself, so these steps throw
 * when it can't be found. The arrow and the darkness are given the tag and index instead and deal
 * with the target in their own views, which they reach through the manager.
 */
#include "packages/tutorial/steps/ViewActions.h"

#include "engine/objects/Values.h"
#include "engine/ui/controls/Selectable.h"
#include "packages/tutorial/manager/TutorialManager.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<SetActiveAction> s_setActive;
const Engine::RegisteredType<SetInteractableAction> s_setInteractable;
const Engine::RegisteredType<ShowArrowAction> s_showArrow;
const Engine::RegisteredType<HideArrowAction> s_hideArrow;
const Engine::RegisteredType<ShowDarkenatorAction> s_showDarkenator;
const Engine::RegisteredType<HideDarkenatorAction> s_hideDarkenator;
const Engine::RegisteredType<HideAllViewsAction> s_hideAll;
} // namespace

void SetActiveAction::PerformInstant(TutorialManager& /*manager*/)
{
    // GetTarget finds only what is registered, and a TutorialTarget is registered only while it is
    // on.
    GetTarget().SetActive(m_isActive);
}

void SetInteractableAction::PerformInstant(TutorialManager& /*manager*/)
{
    auto* control = GetTarget().GetComponent<Engine::Selectable>();
    // The throw leaves PerformInstant before Finished is called, just as for a missing target.
    if (!control)
        throw std::runtime_error("The tutorial's target '" + m_targetTag + "' is no control");
    control->SetInteractable(m_isInteractable);
}

void ShowArrowAction::PerformInstant(TutorialManager& manager)
{
    // The empty text hides the arrow's words. Arrows from earlier steps stay, as each call adds
    // one.
    manager.Views().Arrows().Show(m_orientation, m_targetTag, m_targetIndex, "");
}

void HideArrowAction::PerformInstant(TutorialManager& manager)
{
    // Takes away all arrows at once, not just the latest.
    manager.Views().Arrows().Hide();
}

void ShowDarkenatorAction::PerformInstant(TutorialManager& manager)
{
    TutorialDarkenator& darkenator = manager.Views().Darkenator();
    // A pulse from a step ignores the cooldown, so it is never refused. The lasting kind neither
    // breathes nor blocks its hole, so the target can still be pressed.
    if (m_pulseOnly)
        darkenator.Pulse(m_targetTag, m_targetIndex, m_targetShape, true);
    else
        darkenator.Show(m_targetTag, m_targetIndex, m_targetShape, false, false);
}

void HideDarkenatorAction::PerformInstant(TutorialManager& manager)
{
    manager.Views().Darkenator().Hide();
}

void HideAllViewsAction::PerformInstant(TutorialManager& manager)
{
    manager.Views().HideAll();
}

void SetActiveAction::Describe(Engine::TypeBuilder<SetActiveAction>& type)
{
    type.Base<ATutorialTargetAction>();
    // Tag and index come from the base, so only the step's own field is listed.
    type.Fields<&SetActiveAction::m_isActive>();
}

void SetInteractableAction::Describe(Engine::TypeBuilder<SetInteractableAction>& type)
{
    type.Base<ATutorialTargetAction>();
    type.Fields<&SetInteractableAction::m_isInteractable>();
}

void ShowArrowAction::Describe(Engine::TypeBuilder<ShowArrowAction>& type)
{
    type.Base<ATutorialTargetAction>();
    type.Fields<&ShowArrowAction::m_orientation>();
}

void ShowDarkenatorAction::Describe(Engine::TypeBuilder<ShowDarkenatorAction>& type)
{
    type.Base<ATutorialTargetAction>();
    type.Fields<&ShowDarkenatorAction::m_targetShape, &ShowDarkenatorAction::m_pulseOnly>();
}

} // namespace Tutorial
