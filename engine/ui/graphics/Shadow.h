#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/graphics/Modifiers.h"

namespace Engine
{

class Graphic;

// The base of components that change the triangles of their object's graphic. Switching one on or off has them made
// anew.
class BaseMeshEffect : public UIBehaviour, public IMeshModifier
{
public:
    Graphic* GetGraphic() const;

    void OnEnable() override { SetVerticesDirty(); }
    void OnDisable() override { SetVerticesDirty(); }
    void OnAnimationApplied() override { SetVerticesDirty(); }
    static void Describe(TypeBuilder<BaseMeshEffect>& type);

protected:
    void SetVerticesDirty();
};

// Draws the graphic once more behind itself, moved and in another colour.
class Shadow : public BaseMeshEffect
{
public:
    const Colour& EffectColour() const { return m_effectColour; }
    void SetEffectColour(const Colour& colour);
    Vector2 EffectDistance() const { return m_effectDistance; }
    void SetEffectDistance(Vector2 distance);

    void ModifyMesh(Mesh& mesh) override;
    static void Describe(TypeBuilder<Shadow>& type);

protected:
    // Puts copies of the triangles behind them, one for each offset.
    void AddBehind(Mesh& mesh, std::span<const Vector2> offsets) const;

private:
    Colour m_effectColour{0, 0, 0, 0.5F};
    Vector2 m_effectDistance{1, -1};
    bool m_useGraphicAlpha = true; // The clearer the graphic, the clearer the shadow.
};

// The same in all directions.
class Outline : public Shadow
{
public:
    void ModifyMesh(Mesh& mesh) override;
    static void Describe(TypeBuilder<Outline>& type) { type.Base<Shadow>(); }
};

} // namespace Engine
