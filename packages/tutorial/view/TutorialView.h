#pragma once

#include "engine/animation/Tween.h"
#include "engine/text/EnumNames.h"
#include "packages/tutorial/view/TutorialTargets.h"

namespace Tutorial
{

// On which side of its target something stands.
enum class HighlightOrientation : int
{
    Above,
    Below,
    Left,
    Right
};
constexpr auto EnumNames(HighlightOrientation)
{
    return Engine::NamesBetween<HighlightOrientation::Above, HighlightOrientation::Right>();
}

// A part of the overlay that guides the player. Its object has a canvas group.
class ATutorialView : public Engine::UIBehaviour
{
public:
    virtual bool Visible() const = 0;
    virtual void Hide() = 0;
    virtual const ITarget* CurrentTarget() const { return nullptr; }

    // Keeps it out of sight and out of the way for a while.
    void SetCovered(bool isCovered);

    static void Describe(Engine::TypeBuilder<ATutorialView>& type) { type.Base<Engine::UIBehaviour>(); }

private:
    bool m_isCovered = false;
    Engine::Tween m_fade;
};

// One that follows a target, and hides when that goes. Without a target it stays off the screen.
class ATargetedTutorialView : public ATutorialView
{
public:
    // The whole overlay. All places are measured from its lower left corner.
    Engine::Ref<Engine::RectTransform> m_bounds;

    const ITarget* CurrentTarget() const override { return m_currentTarget; }
    bool Visible() const override { return m_currentTarget; }
    void Hide() override;

    void OnLateUpdate() override;
    void OnDestroy() override { m_targetRemoved.Reset(); }
    static void Describe(Engine::TypeBuilder<ATargetedTutorialView>& type);

protected:
    // Moves there at once.
    void SetTarget(std::string_view targetTag, int targetIndex);
    // Where the target is, with so much around it.
    Engine::Rect GetTargetAlignment(float margin = 0) const;
    // By default the view's own rectangle covers the target.
    virtual void Position();

private:
    ITarget* m_currentTarget = nullptr;
    Engine::Subscription<ITarget&> m_targetRemoved;
};

// For a rectangle whose anchors and pivot are its parent's lower left corner.
void PlaceAt(Engine::RectTransform& transform, const Engine::Rect& place);

} // namespace Tutorial
