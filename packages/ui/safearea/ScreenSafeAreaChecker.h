#pragma once

#include "engine/events/Event.h"
#include "engine/maths/Vector.h"

namespace UI
{

// How much lies outside of an area at each edge of the screen, as fractions of the screen's size.
struct SafeAreaEdges
{
    float m_leftOffset = 0;
    float m_rightOffset = 0;
    float m_topOffset = 0;
    float m_bottomOffset = 0;
};

// Knows the part of the screen that neither notches nor round corners nor the system's bars cover. From its first use
// on it looks once a frame whether that has changed.
class ScreenSafeAreaChecker
{
public:
    ScreenSafeAreaChecker();
    static ScreenSafeAreaChecker& Current();

    const SafeAreaEdges& SafeAreaRatio() const { return m_safeAreaRatio; }
    // What a banner covers beside that, in points: it stays as high when the screen becomes lower, and never lies over
    // a button.
    void SetCovered(const SafeAreaEdges& covered);
    Engine::Event<> m_safeAreaChanged;

private:
    void Look();
    void UpdateSafeAreaRatio();

    SafeAreaEdges m_safeAreaRatio;
    SafeAreaEdges m_covered;
    Engine::Rect m_lastSafeAreaRect;
    bool m_ignoreSafeAreaChange = false; // Another resolution moves it in pixels only.
    Engine::Subscription<> m_resolutionChanged;
};

} // namespace UI
