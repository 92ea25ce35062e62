#pragma once

#include "engine/graphics/Image.h"
#include "packages/core/singletons/Singleton.h"

#include <functional>

namespace Core
{

class Screenshot : public Singleton<Screenshot>
{
public:
    using Callback = std::function<void(Engine::Image)>;

    // Hands over a part of the screen, given in fractions of it, once this frame is drawn. A ratio of width to height
    // above 0 cuts the part down to it, around its middle.
    void GetScreenShot(const Engine::Rect& screenshotAreaZeroToOne, float constrainAspectRatio, Callback callback);

private:
    static Engine::Routine DoScreenShot(Engine::Rect area, float ratio, Callback callback);
};

} // namespace Core
