#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"

#include <span>

namespace Engine
{

// Triangles of one look. Only the device's caller for the frame keeps what it points to.
struct DrawCall
{
    static constexpr Vector4 Everywhere{-1e9F, -1e9F, 1e9F, 1e9F};

    const Mesh* m_mesh = nullptr;
    std::uint32_t m_firstIndex = 0; // Among all indices of the mesh, one sub-mesh after the other.
    std::uint32_t m_indexCount = 0;
    const Material* m_material = nullptr;
    const Texture* m_mainTexture = nullptr; // None: the material's.
    Matrix m_toWorld;
    Vector4 m_clip = Everywhere; // In the mesh's space, from and to. Flat shaders keep to it.
};

// What shaders know of a view, as they see it: numbers in fours.
struct ViewValues
{
    Matrix m_worldToScreen;
    Matrix m_worldToShadow;
    Vector4 m_eye;     // With the game's seconds, which start again now and then.
    Vector4 m_toLight; // With how dark its shadows are.
    Vector4 m_lightColour;
    Vector4 m_skyColour;
    Vector4 m_groundColour;
    Vector4 m_fogColour;
    Vector4 m_fogRange; // From and to.
};

// One picture, or a layer of it, drawn in the order of the calls.
struct DrawPass
{
    const RenderTexture* m_target = nullptr; // None: the screen.
    const RenderTexture* m_shadows = nullptr;
    std::optional<Colour> m_background; // None: over what is there.
    ViewValues m_view;
    std::span<const DrawCall> m_calls;
};

// Draws. An application without one draws into nothing.
class GraphicsDevice
{
public:
    virtual ~GraphicsDevice() = default;

    virtual void Draw(const DrawPass& pass) = 0;
    // Shows what was drawn on the screen.
    virtual void Present() = 0;
    // What was drawn last into that texture, or on the screen without one.
    virtual Image Read(const RenderTexture* target) = 0;

    // The application's.
    static GraphicsDevice& Current();
    static bool IsThere(); // Else nothing is drawn.
    static void SetCurrent(GraphicsDevice* device);
};

} // namespace Engine
