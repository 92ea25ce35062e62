#pragma once

#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/Modifiers.h"

namespace Engine
{

// A graphic that masks above it cut off.
class MaskableGraphic : public Graphic, public IMaterialModifier
{
public:
    bool Maskable() const { return m_maskable; }
    void SetMaskable(bool maskable);

    // The masks above have changed.
    void RecalculateMasking();

    Material* GetModifiedMaterial(Material* baseMaterial) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasHierarchyChanged() override;
    static void Describe(TypeBuilder<MaskableGraphic>& type);

protected:
    // Exchanges the material that the masks made necessary; the old one is given back.
    void SetMaskMaterial(Material* material);

    bool m_shouldRecalculateStencil = true;
    int m_stencilValue = 0;

private:
    bool m_maskable = true;
    Ref<Material> m_maskMaterial;
};

} // namespace Engine
