#include "packages/core/application/ScreenUtils.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"

namespace Core::ScreenUtils
{

namespace
{

struct State
{
    Engine::Event<> m_resolutionChanged;
    int m_nativeWidth = -1; // Until the resolution is first changed.
    int m_nativeHeight = -1;
    float m_dpiScale = 1;
};

const Engine::ApplicationState<State> s_state;

void SetResolution(int width, int height)
{
    Engine::Device& device = Engine::Device::Current();
    const float across = float(width) / float(device.m_screenWidth);
    const float up = float(height) / float(device.m_screenHeight);
    const Engine::Rect& safe = device.m_safeArea;
    device.m_safeArea = {safe.x * across, safe.y * up, safe.width * across, safe.height * up};
    s_state->m_nativeWidth = NativeWidth();
    s_state->m_nativeHeight = NativeHeight();
    s_state->m_dpiScale = float(width) / float(NativeWidth());
    device.m_screenWidth = width;
    device.m_screenHeight = height;
    s_state->m_resolutionChanged.Raise();
}

} // namespace

int NativeWidth()
{
    return s_state->m_nativeWidth >= 0 ? s_state->m_nativeWidth : Engine::Device::Current().m_screenWidth;
}

int NativeHeight()
{
    return s_state->m_nativeHeight >= 0 ? s_state->m_nativeHeight : Engine::Device::Current().m_screenHeight;
}

Engine::Rect NativeSafeArea()
{
    return Engine::Device::Current().m_safeArea;
}

float DPI()
{
    return Engine::Device::Current().m_dpi * s_state->m_dpiScale;
}

void SetMaxWidthScreenResolution(int maxWidth)
{
    if (maxWidth < NativeWidth())
        SetResolution(maxWidth, int(float(NativeHeight()) / float(NativeWidth()) * float(maxWidth)));
}

void SetMaxHeightScreenResolution(int maxHeight)
{
    if (maxHeight < NativeHeight())
        SetResolution(int(float(NativeWidth()) / float(NativeHeight()) * float(maxHeight)), maxHeight);
}

void ResetToNativeResolution()
{
    if (NativeWidth() != Engine::Device::Current().m_screenWidth)
        SetResolution(NativeWidth(), NativeHeight());
}

Engine::Event<>& OnScreenResolutionChanged()
{
    return s_state->m_resolutionChanged;
}

} // namespace Core::ScreenUtils
