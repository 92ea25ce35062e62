#include "engine/ui/graphics/Mask.h"

#include "engine/diagnostics/Console.h"
#include "engine/objects/ComponentLoop.h"
#include "engine/objects/Values.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/ScreenPoints.h"
#include "engine/ui/graphics/MaskableGraphic.h"
#include "engine/ui/graphics/StencilMaterial.h"

#include <array>

namespace Engine
{

namespace
{
const RegisteredType<Mask> s_type;
} // namespace

void Mask::Describe(TypeBuilder<Mask>& type)
{
    type.Base<UIBehaviour>();
    type.Fields<&Mask::m_showMaskGraphic>();
}

void Mask::SetShowMaskGraphic(bool show)
{
    if (m_showMaskGraphic == show)
        return;
    m_showMaskGraphic = show;
    if (Graphic* graphic = GetGraphic())
        graphic->SetMaterialDirty();
}

Graphic* Mask::GetGraphic() const
{
    return GetComponent<Graphic>();
}

bool Mask::MaskEnabled() const
{
    const Graphic* graphic = GetGraphic();
    return IsActiveAndEnabled() && graphic && graphic->IsActiveAndEnabled();
}

// Each depth has a bit of its own. The mask sets it where the bits of those above are set, and a second drawing after
// the children clears it again.
Material* Mask::GetModifiedMaterial(Material* baseMaterial)
{
    if (!MaskEnabled())
        return baseMaterial;
    const int depth = MaskUtilities::GetStencilDepth(GetRectTransform());
    if (depth >= MaximumDepth)
    {
        Console::Current().Write(MessageType::Error, "Attempting to use a stencil mask with depth > 8", this);
        return baseMaterial;
    }

    const int above = (1 << depth) - 1;
    const int bits = above | (1 << depth);
    StencilState mask{
        .m_stencilId = bits,
        .m_operation = StencilOperation::Replace,
        .m_compareFunction = CompareFunction::Equal,
        .m_colourMask = m_showMaskGraphic ? StencilState::AllColours : 0,
        .m_readMask = above,
        .m_writeMask = bits};
    StencilState unmask = mask;
    unmask.m_stencilId = above;
    unmask.m_colourMask = 0;
    if (depth == 0)
    {
        mask.m_compareFunction = unmask.m_compareFunction = CompareFunction::Always;
        mask.m_readMask = mask.m_writeMask = unmask.m_readMask = unmask.m_writeMask = 255;
        unmask.m_stencilId = 1;
        unmask.m_operation = StencilOperation::Zero;
    }
    StencilMaterials& materials = StencilMaterials::Current();
    ExchangeMaterials(
        materials.Add(baseMaterial, mask), IsClearedAgain() ? materials.Add(baseMaterial, unmask) : nullptr);
    return m_maskMaterial.Get();
}

void Mask::ExchangeMaterials(Material* mask, Material* unmask)
{
    StencilMaterials::Current().Remove(m_maskMaterial.Get());
    StencilMaterials::Current().Remove(m_unmaskMaterial.Get());
    m_maskMaterial = mask;
    m_unmaskMaterial = unmask;
    if (auto* renderer = GetComponent<CanvasRenderer>())
        renderer->SetPopMaterials(unmask ? std::span<Material* const>(&unmask, 1) : std::span<Material* const>());
}

bool Mask::IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera)
{
    return RectangleContainsScreenPoint(GetRectTransform(), screenPoint, camera);
}

void Mask::OnEnable()
{
    if (Graphic* graphic = GetGraphic())
        graphic->SetMaterialDirty();
    MaskUtilities::NotifyStencilStateChanged(*this);
}

void Mask::OnDisable()
{
    ExchangeMaterials(nullptr, nullptr);
    if (Graphic* graphic = GetGraphic())
        graphic->SetMaterialDirty();
    MaskUtilities::NotifyStencilStateChanged(*this);
}

int MaskUtilities::GetStencilDepth(const RectTransform& rect)
{
    int depth = 0;
    const auto endsHere = [](const RectTransform& place)
    {
        const auto* canvas = place.GetComponent<Canvas>();
        return canvas && canvas->IsActiveAndEnabled() && canvas->m_overrideSorting;
    };
    for (const RectTransform* place = &rect; !endsHere(*place) && (place = place->ParentRect());)
        if (const Mask* mask = place->GetComponent<Mask>(); mask && mask->MaskEnabled())
            ++depth;
    return depth;
}

void MaskUtilities::NotifyStencilStateChanged(const Component& mask)
{
    ComponentLoop::Current().Broadcast(
        mask.GetGameObject(), ComponentLoop::Below::Yes,
        [](Component& component)
        {
            if (auto* graphic = dynamic_cast<MaskableGraphic*>(&component))
                graphic->RecalculateMasking();
        });
}

} // namespace Engine
