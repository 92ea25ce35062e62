#pragma once

#include "engine/graphics/GraphicsDevice.h"
#include "engine/objects/Component.h"

namespace Engine
{

class Camera;

// Draws a scene object. Each sub-mesh has its material; materials that are missing leave theirs out.
class Renderer : public Component
{
public:
    // Shared with whatever else has it.
    Material* SharedMaterial(std::size_t slot = 0) const;
    void SetMaterial(Material* material, std::size_t slot = 0);
    // A copy for this renderer alone, made at the first call. There has to be a material.
    Material& OwnMaterial(std::size_t slot = 0);

    bool m_castsShadows = true;
    int m_sortingOrder = 0; // Among clear things: higher ones cover lower ones, and then near ones those far away.

    // What to draw now. Things that always face the viewer turn to the camera.
    virtual const Mesh* GetMesh(const Camera& camera) = 0;
    virtual Matrix ToWorld() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    static void Describe(TypeBuilder<Renderer>& type);

private:
    std::vector<Ref<Material>> m_materials;
    std::vector<Ref<Material>> m_ownMaterials;
};

class MeshRenderer : public Renderer
{
public:
    Ref<Mesh> m_mesh;

    const Mesh* GetMesh(const Camera&) override { return m_mesh.Get(); }
    static void Describe(TypeBuilder<MeshRenderer>& type);
};

} // namespace Engine
