#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"

namespace UI
{

// Scales and moves a picture so that the part that matters, the content, fits the parent's rectangle.
class ImageContentFitter : public Engine::UIBehaviour
{
public:
    enum class FitMode
    {
        None, // Leaves it as it is.
        FitHeight,
        FitWidth,
        Shrink, // The content covers the parent.
        Expand  // The content lies within the parent.
    };

    void SetContentFitMode(FitMode mode);
    // From the picture's anchors, in its own units. A side of 0 is as long as the parent's.
    void SetContentRect(const Engine::Rect& content);

    void OnEnable() override { Fit(); }
    void OnRectTransformDimensionsChange() override { Fit(); }
    void OnLateUpdate() override;
    static void Describe(Engine::TypeBuilder<ImageContentFitter>& type);

private:
    Engine::Vector2 ParentSize() const;
    void Fit();

    FitMode m_fitMode = FitMode::None;
    Engine::Rect m_contentRect;
    Engine::Vector2 m_fittedParentSize;
};
constexpr auto EnumNames(ImageContentFitter::FitMode)
{
    return Engine::NamesBetween<ImageContentFitter::FitMode::None, ImageContentFitter::FitMode::Expand>();
}

} // namespace UI
