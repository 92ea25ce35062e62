/*
 * Works out how many pixels one interface unit takes and gives that to the canvas on the same
 * object. Handle chooses between a fixed factor, a comparison of the picture with a reference
 * resolution, and the screen's density. SetScale returns early on equal values, so handling again
 * without a change disturbs nothing.
 */
#include "engine/ui/canvas/CanvasScaler.h"

#include "engine/device/Device.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"

namespace Engine
{

namespace
{
const RegisteredType<CanvasScaler> s_type;
} // namespace

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<
        &CanvasScaler::m_uiScaleMode, &CanvasScaler::m_referencePixelsPerUnit, &CanvasScaler::m_scaleFactor,
        &CanvasScaler::m_referenceResolution, &CanvasScaler::m_screenMatchMode, &CanvasScaler::m_matchWidthOrHeight,
        &CanvasScaler::m_physicalUnit, &CanvasScaler::m_fallbackScreenDPI, &CanvasScaler::m_defaultSpriteDPI>();
}

Canvas& CanvasScaler::GetCanvas() const
{
    if (auto* canvas = GetComponent<Canvas>())
        return *canvas;
    throw std::logic_error("A canvas scaler needs a canvas: " + Name());
}

void CanvasScaler::Handle()
{
    switch (m_uiScaleMode)
    {
    case ScaleMode::ConstantPixelSize:
        GetCanvas().SetScale(m_scaleFactor, m_referencePixelsPerUnit);
        break;
    case ScaleMode::ScaleWithScreenSize:
        GetCanvas().SetScale(ScaleForScreen(), m_referencePixelsPerUnit);
        break;
    case ScaleMode::ConstantPhysicalSize:
        HandleConstantPhysicalSize();
        break;
    }
}

// For a reference of 800 by 600 and a picture of 1600 by 900, across is 2 and up is 1.5. Expand
// takes 1.5, so no side has fewer units than the reference; Shrink takes 2, so none has more.
// Otherwise the match value blends them, 0 giving the width's ratio and 1 the height's.
float CanvasScaler::ScaleForScreen() const
{
    const Vector2 screen = GetCanvas().PixelSize();
    const float across = screen.x / m_referenceResolution.x;
    const float up = screen.y / m_referenceResolution.y;
    if (m_screenMatchMode == ScreenMatchMode::Expand)
        return std::min(across, up);
    if (m_screenMatchMode == ScreenMatchMode::Shrink)
        return std::max(across, up);
    // Half way between half the size and twice the size lies the same size.
    return std::exp2(Lerp(std::log2(across), std::log2(up), m_matchWidthOrHeight));
}

float CanvasScaler::UnitsPerInch() const
{
    // Indexed by the unit's value, so the order must follow the enumeration. A value outside the
    // table counts as one unit per inch.
    constexpr float PerInch[] = {2.54F, 25.4F, 1, 72, 6};
    const auto unit = std::size_t(m_physicalUnit);
    return unit < std::size(PerInch) ? PerInch[unit] : 1;
}

void CanvasScaler::HandleConstantPhysicalSize()
{
    const float screen = Device::Current().m_dpi;
    // A density of 0 can't give a scale, so the fallback stands in for it.
    const float dpi = screen == 0 ? m_fallbackScreenDPI : screen;
    // At 144 dots and 72 units per inch the scale is 2. With a reference of 100 and sprites at 96,
    // the second value is 100 * 72 / 96 = 75.
    GetCanvas().SetScale(dpi / UnitsPerInch(), m_referencePixelsPerUnit * UnitsPerInch() / m_defaultSpriteDPI);
}

} // namespace Engine
