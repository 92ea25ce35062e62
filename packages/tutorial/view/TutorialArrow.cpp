/*
 * Shows arrows that point at tutorial targets, one more with each call to the controller's Show.
 * The controller keeps a pool that starts with the template itself and grows by copies of it. An
 * arrow is free when its object is inactive; there is no other record of its use. Show takes a
 * free arrow or makes one, switches it on and aims it, and Hide switches all of them off for the
 * next use.
 */
#include "packages/tutorial/view/TutorialArrow.h"

#include "engine/objects/Instantiate.h"
#include "engine/objects/Values.h"
#include "packages/tutorial/view/TutorialTexts.h"

namespace Tutorial
{

namespace
{
const Engine::RegisteredType<TutorialArrow> s_arrow;
const Engine::RegisteredType<TutorialArrowController> s_controller;
} // namespace

// ---- One arrow -----------------------------------------------------------------------------------------------------

void TutorialArrow::Show(
    HighlightOrientation direction, std::string_view targetTag, int targetIndex, const std::string& localisedText)
{
    SetTarget(targetTag, targetIndex);
    // Above and Below look crossed because these two arrows are named for where they point: one
    // that stands below the target points up.
    m_upArrow->SetActive(direction == HighlightOrientation::Below);
    m_downArrow->SetActive(direction == HighlightOrientation::Above);
    m_leftArrow->SetActive(direction == HighlightOrientation::Left);
    m_rightArrow->SetActive(direction == HighlightOrientation::Right);
    // All texts under the arrow get the same words. Hiding them for an empty string keeps a reused
    // arrow from showing its last words.
    for (TutorialText* text : GetGameObject().GetComponentsInChildren<TutorialText>(true))
        if (localisedText.empty())
            text->Hide();
        else
            text->Show(localisedText);
}

void TutorialArrow::Hide()
{
    ATargetedTutorialView::Hide();
    // Goes over addresses so that the references aren't copied.
    for (const auto* arrow : {&m_upArrow, &m_downArrow, &m_leftArrow, &m_rightArrow})
        (*arrow)->SetActive(false);
}

// ---- All of them ---------------------------------------------------------------------------------------------------

void TutorialArrowController::OnWake()
{
    // Switched off to count as free, so the first Show uses the template itself.
    m_highlightTemplate->GetGameObject().SetActive(false);
    m_instances = {m_highlightTemplate};
}

TutorialArrow& TutorialArrowController::GetHighlight()
{
    for (const Engine::Ref<TutorialArrow>& instance : m_instances)
        if (!instance->GetGameObject().ActiveSelf())
            return *instance;
    // Reached only when all arrows are in use, the template included. The copy therefore starts
    // with the template's present look, which Show then replaces. With three arrows up, a fourth
    // call makes the pool four, and it never shrinks.
    return *m_instances.emplace_back(
        &Engine::Instantiate(*m_highlightTemplate, m_highlightTemplate->GetTransform().Parent()));
}

void TutorialArrowController::Show(
    HighlightOrientation direction, std::string_view targetTag, int targetIndex, const std::string& localisedText)
{
    TutorialArrow& arrow = GetHighlight();
    // This also marks the arrow as taken; without it the next Show would pick the same one.
    arrow.GetGameObject().SetActive(true);
    arrow.Show(direction, targetTag, targetIndex, localisedText);
    m_visible = true;
}

void TutorialArrowController::Hide()
{
    m_visible = false;
    // Switches off the objects, not just the pointers on them, because GetHighlight looks for
    // inactive objects.
    for (const Engine::Ref<TutorialArrow>& instance : m_instances)
        instance->GetGameObject().SetActive(false);
}

void TutorialArrow::Describe(Engine::TypeBuilder<TutorialArrow>& type)
{
    type.Base<ATargetedTutorialView>();
    type.Fields<
        &TutorialArrow::m_upArrow, &TutorialArrow::m_downArrow, &TutorialArrow::m_leftArrow,
        &TutorialArrow::m_rightArrow>();
}

void TutorialArrowController::Describe(Engine::TypeBuilder<TutorialArrowController>& type)
{
    type.Base<ATutorialView>();
    type.Fields<&TutorialArrowController::m_highlightTemplate>();
}

} // namespace Tutorial
