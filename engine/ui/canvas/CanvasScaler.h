#pragma once

#include "engine/text/EnumNames.h"
#include "engine/ui/canvas/UIBehaviour.h"

namespace Engine
{

class Canvas;

// Decides how many pixels a unit of its canvas has.
class CanvasScaler : public UIBehaviour
{
public:
    enum class ScaleMode
    {
        ConstantPixelSize,
        ScaleWithScreenSize, // Everything keeps its share of the screen.
        ConstantPhysicalSize // Everything keeps its size in the hand.
    };
    // How the screen counts when it has another shape than the reference resolution.
    enum class ScreenMatchMode
    {
        MatchWidthOrHeight, // By a mixture of both.
        Expand,             // The reference fits in.
        Shrink              // The reference covers the screen.
    };
    enum class Unit
    {
        Centimetres,
        Millimetres,
        Inches,
        Points,
        Picas
    };

    void OnEnable() override { Handle(); }
    void OnUpdate() override { Handle(); }
    static void Describe(TypeBuilder<CanvasScaler>& type);

protected:
    virtual void HandleConstantPhysicalSize();

    Canvas& GetCanvas() const;
    float UnitsPerInch() const;
    float m_referencePixelsPerUnit = 100;
    float m_fallbackScreenDPI = 96; // For screens that don't know theirs.
    float m_defaultSpriteDPI = 96;

private:
    void Handle();
    float ScaleForScreen() const;

    ScaleMode m_uiScaleMode = ScaleMode::ConstantPixelSize;
    float m_scaleFactor = 1;
    Vector2 m_referenceResolution{800, 600};
    ScreenMatchMode m_screenMatchMode = ScreenMatchMode::MatchWidthOrHeight;
    float m_matchWidthOrHeight = 0; // 0 for the width only, 1 for the height only.
    Unit m_physicalUnit = Unit::Points;
};
constexpr auto EnumNames(CanvasScaler::ScaleMode)
{
    return NamesBetween<CanvasScaler::ScaleMode::ConstantPixelSize, CanvasScaler::ScaleMode::ConstantPhysicalSize>();
}
constexpr auto EnumNames(CanvasScaler::ScreenMatchMode)
{
    return NamesBetween<CanvasScaler::ScreenMatchMode::MatchWidthOrHeight, CanvasScaler::ScreenMatchMode::Shrink>();
}
constexpr auto EnumNames(CanvasScaler::Unit)
{
    return NamesBetween<CanvasScaler::Unit::Centimetres, CanvasScaler::Unit::Picas>();
}

} // namespace Engine
