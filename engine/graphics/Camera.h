#pragma once

#include "engine/graphics/Texture.h"
#include "engine/maths/Matrix.h"
#include "engine/objects/Component.h"
#include "engine/text/EnumNames.h"

#include <cstdint>

namespace Engine
{

// What a camera starts from.
enum class CameraClear
{
    Sky,
    Colour,
    Depth // What is there already, to draw over it.
};
constexpr auto EnumNames(CameraClear)
{
    return NamesBetween<CameraClear::Sky, CameraClear::Depth>();
}

struct Ray
{
    Vector3 m_origin;
    Vector3 m_direction;
};

// Draws what lies in front of it, along its forward axis, while it is active and enabled.
//
// A viewport point runs from (0, 0) at the lower left to (1, 1); a screen point is pixels of the picture that is drawn.
// Their z is the distance in front of the camera.
class Camera : public Component
{
public:
    // The one that the game is seen through: the first active one that says so. None without.
    static Camera* Main();

    bool m_isMain = false;
    int m_depth = 0; // Lower ones draw first.
    std::uint32_t m_layers = ~0U;
    Ref<RenderTexture> m_target; // None: the screen.
    CameraClear m_clear = CameraClear::Sky;
    Colour m_background;
    float m_fieldOfView = 60; // Degrees, from bottom to top.
    float m_near = 0.3F;
    float m_far = 1000;

    // With a size above 0 far things look as large as near ones: half the height that it sees.
    float m_orthographicSize = 0;

    Vector2 PixelSize() const;
    Matrix View() const;
    Matrix Projection() const;

    Vector3 WorldToViewportPoint(const Vector3& world) const;
    Vector3 WorldToScreenPoint(const Vector3& world) const;
    Vector3 ViewportToWorldPoint(const Vector3& viewport) const;
    Vector3 ScreenToWorldPoint(const Vector3& screen) const;
    Ray ViewportPointToRay(Vector2 viewport) const;
    Ray ScreenPointToRay(Vector2 screen) const;

    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<Camera>& type);
};

} // namespace Engine
