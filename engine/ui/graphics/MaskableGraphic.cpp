#include "engine/ui/graphics/MaskableGraphic.h"

#include "engine/objects/Values.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/StencilMaterial.h"

namespace Engine
{

void MaskableGraphic::Describe(TypeBuilder<MaskableGraphic>& type)
{
    type.Base<Graphic>();
    type.Fields<&MaskableGraphic::m_maskable>();
}

void MaskableGraphic::SetMaskable(bool maskable)
{
    if (m_maskable == maskable)
        return;
    m_maskable = maskable;
    RecalculateMasking();
}

void MaskableGraphic::RecalculateMasking()
{
    m_shouldRecalculateStencil = true;
    SetMaterialDirty();
}

Material* MaskableGraphic::GetModifiedMaterial(Material* baseMaterial)
{
    GetRenderer().SetClips(m_maskable);
    if (std::exchange(m_shouldRecalculateStencil, false))
        m_stencilValue = m_maskable ? MaskUtilities::GetStencilDepth(GetRectTransform()) : 0;

    // A mask on the same object writes the stencil instead.
    const Mask* mask = GetComponent<Mask>();
    if (m_stencilValue <= 0 || (mask && mask->IsActiveAndEnabled()))
        return baseMaterial;
    const int bits = (1 << m_stencilValue) - 1;
    Material* material = StencilMaterials::Current().Add(
        baseMaterial,
        {.m_stencilId = bits, .m_compareFunction = CompareFunction::Equal, .m_readMask = bits, .m_writeMask = 0});
    SetMaskMaterial(material);
    return material;
}

void MaskableGraphic::SetMaskMaterial(Material* material)
{
    StencilMaterials::Current().Remove(m_maskMaterial.Get());
    m_maskMaterial = material;
}

void MaskableGraphic::OnEnable()
{
    m_shouldRecalculateStencil = true;
    Graphic::OnEnable();
}

void MaskableGraphic::OnDisable()
{
    Graphic::OnDisable();
    SetMaskMaterial(nullptr);
}

void MaskableGraphic::OnCanvasHierarchyChanged()
{
    m_shouldRecalculateStencil = true;
    Graphic::OnCanvasHierarchyChanged();
}

} // namespace Engine
