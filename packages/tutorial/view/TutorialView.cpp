#include "packages/tutorial/view/TutorialView.h"

#include "engine/objects/Values.h"
#include "engine/ui/canvas/ScreenTweens.h"
#include "packages/ui/utils/RectTransformUtils.h"

namespace Tutorial
{

void ATutorialView::SetCovered(bool isCovered)
{
    constexpr float FadeDuration = 0.15F;

    if (std::exchange(m_isCovered, isCovered) == isCovered)
        return;
    auto& group = *GetComponent<Engine::CanvasGroup>();
    group.m_blocksRaycasts = !isCovered;
    m_fade.Kill();
    m_fade = Engine::FadeTo(group, isCovered ? 0 : 1, FadeDuration);
}

void ATargetedTutorialView::SetTarget(std::string_view targetTag, int targetIndex)
{
    m_currentTarget = targetTag.empty() ? nullptr : TutorialTargets::GetTarget(targetTag, targetIndex, true);
    m_targetRemoved = {
        TutorialTargets::TargetRemovedEvent(), [this](const ITarget& target)
        {
            if (&target == m_currentTarget)
                Hide();
        }};
    Position();
}

void ATargetedTutorialView::Hide()
{
    m_currentTarget = nullptr;
    m_targetRemoved.Reset();
}

void ATargetedTutorialView::OnLateUpdate()
{
    if (m_currentTarget)
        Position();
}

void ATargetedTutorialView::Position()
{
    PlaceAt(GetRectTransform(), GetTargetAlignment());
}

Engine::Rect ATargetedTutorialView::GetTargetAlignment(float margin) const
{
    constexpr Engine::Rect OffScreen{-1000, -1000, 0, 0};

    const Engine::RectTransform* transform =
        m_currentTarget && m_currentTarget->IsActive() ? m_currentTarget->Transform() : nullptr;
    const Engine::Rect place =
        transform
            ? UI::RectTransformUtils::GetCanvasSpaceRect(*transform, m_currentTarget->RootCanvas(), m_bounds.Get())
            : OffScreen;
    return {place.x - margin, place.y - margin, place.width + 2 * margin, place.height + 2 * margin};
}

void PlaceAt(Engine::RectTransform& transform, const Engine::Rect& place)
{
    transform.SetAnchoredPosition(place.Min());
    transform.SetSizeDelta(place.Size());
}

void ATargetedTutorialView::Describe(Engine::TypeBuilder<ATargetedTutorialView>& type)
{
    type.Base<ATutorialView>();
    type.Fields<&ATargetedTutorialView::m_bounds>();
}

} // namespace Tutorial
