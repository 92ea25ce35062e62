#include "game/stage/camera/FieldOfView.h"

#include "engine/graphics/Camera.h"

#include <numbers>

namespace Game
{

float FieldOfViewFor(const Engine::Camera& camera, float degrees, float shape)
{
    const Engine::Vector2 size = camera.PixelSize();
    const float half = std::tan(degrees / 360 * std::numbers::pi_v<float>);
    return 360 / std::numbers::pi_v<float> * std::atan(half * std::max(shape * size.y / size.x, 1.0F));
}

} // namespace Game
