#pragma once

#include "engine/events/Event.h"
#include "engine/maths/Vector.h"

// The screen's size, and a cap on the resolution that the game draws in.
namespace Core::ScreenUtils
{

inline constexpr float DensityIndependentPixel = 160;

// As the device came, whatever the resolution is now.
int NativeWidth();
int NativeHeight();
Engine::Rect NativeSafeArea();
// For the current resolution.
float DPI();

// Draws with fewer pixels when the device has more across, and keeps the shape.
void SetMaxWidthScreenResolution(int maxWidth);
void SetMaxHeightScreenResolution(int maxHeight);
void ResetToNativeResolution();

Engine::Event<>& OnScreenResolutionChanged();

} // namespace Core::ScreenUtils
