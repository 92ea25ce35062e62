#include "packages/ui/masks/InverseStencilMask.h"

#include "engine/objects/Values.h"
#include "engine/ui/graphics/StencilMaterial.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<InverseStencilMaskHole> s_hole;
const Engine::RegisteredType<InverseStencilMaskFill> s_fill;
} // namespace

// Holes have set the bit of this depth where they are.
Engine::Material* InverseStencilMaskFill::GetModifiedMaterial(Engine::Material* baseMaterial)
{
    constexpr int WithoutAlpha = 14;
    GetRenderer().SetClips(Maskable());
    const int depth = Maskable() ? Engine::MaskUtilities::GetStencilDepth(GetRectTransform()) : 0;
    const int above = (1 << depth) - 1;
    const int bits = above | (1 << depth);
    Engine::StencilMaterials& materials = Engine::StencilMaterials::Current();
    SetUnmaskMaterial(materials.Add(
        baseMaterial, {.m_stencilId = above,
                       .m_operation = Engine::StencilOperation::Replace,
                       .m_compareFunction = Engine::CompareFunction::Equal,
                       .m_colourMask = 0,
                       .m_readMask = above,
                       .m_writeMask = bits}));
    if (!Maskable())
        return baseMaterial;
    Engine::Material* material = materials.Add(
        baseMaterial, {.m_stencilId = above,
                       .m_compareFunction = Engine::CompareFunction::Equal,
                       .m_colourMask = WithoutAlpha,
                       .m_readMask = bits,
                       .m_writeMask = 0});
    SetMaskMaterial(material);
    return material;
}

void InverseStencilMaskFill::OnDisable()
{
    UIImage::OnDisable();
    SetUnmaskMaterial(nullptr);
}

void InverseStencilMaskFill::SetUnmaskMaterial(Engine::Material* material)
{
    Engine::StencilMaterials::Current().Remove(m_unmaskMaterial.Get());
    m_unmaskMaterial = material;
    GetRenderer().SetPopMaterials(
        material ? std::span<Engine::Material* const>(&material, 1) : std::span<Engine::Material* const>());
}

} // namespace UI
