/*
 * Declares the steps that show, hide or switch things on screen. Those that need a target inherit
 * its tag and index from ATutorialTargetAction, the others derive straight from AInstantAction and
 * carry no data. All are over within the call, so the next step doesn't wait for a fade or a pulse
 * to end.
 */
#pragma once

#include "packages/tutorial/steps/TutorialActions.h"
#include "packages/tutorial/view/TutorialDarkenator.h"

namespace Tutorial
{

class SetActiveAction : public ATutorialTargetAction
{
public:
    bool m_isActive = true;

    static void Describe(Engine::TypeBuilder<SetActiveAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

// For a control.
class SetInteractableAction : public ATutorialTargetAction
{
public:
    bool m_isInteractable = true;

    static void Describe(Engine::TypeBuilder<SetInteractableAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

class ShowArrowAction : public ATutorialTargetAction
{
public:
    // The side where the arrow stands: with Above it points down.
    HighlightOrientation m_orientation = HighlightOrientation::Above;

    static void Describe(Engine::TypeBuilder<ShowArrowAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

class HideArrowAction : public AInstantAction
{
protected:
    void PerformInstant(TutorialManager& manager) override;
};

class ShowDarkenatorAction : public ATutorialTargetAction
{
public:
    TargetShape m_targetShape = TargetShape::Box;
    // True darkens for a moment and blocks no presses; false stays dark and blocks all around the
    // hole.
    bool m_pulseOnly = false;

    static void Describe(Engine::TypeBuilder<ShowDarkenatorAction>& type);

protected:
    void PerformInstant(TutorialManager& manager) override;
};

class HideDarkenatorAction : public AInstantAction
{
protected:
    void PerformInstant(TutorialManager& manager) override;
};

class HideAllViewsAction : public AInstantAction
{
protected:
    void PerformInstant(TutorialManager& manager) override;
};

} // namespace Tutorial
