#pragma once

#include "engine/ui/canvas/IRaycastFilter.h"
#include "engine/ui/canvas/UIBehaviour.h"
#include "engine/ui/graphics/Modifiers.h"

namespace Engine
{

class Graphic;

// Shows maskable graphics below it only where the graphic on its own object is drawn. Up to eight lie within each
// other.
class Mask : public UIBehaviour, public IRaycastFilter, public IMaterialModifier
{
public:
    static constexpr int MaximumDepth = 8;

    // Whether the graphic is seen, besides cutting.
    void SetShowMaskGraphic(bool show);

    Graphic* GetGraphic() const;
    // Without a graphic it masks nothing.
    virtual bool MaskEnabled() const;

    Material* GetModifiedMaterial(Material* baseMaterial) override;
    bool IsRaycastLocationValid(Vector2 screenPoint, const Camera* camera) override;
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(TypeBuilder<Mask>& type);

protected:
    // Whether those behind it are free of it again.
    virtual bool IsClearedAgain() const { return true; }

private:
    void ExchangeMaterials(Material* mask, Material* unmask);

    bool m_showMaskGraphic = true;
    Ref<Material> m_maskMaterial;
    Ref<Material> m_unmaskMaterial;
};

namespace MaskUtilities
{

// The masks that stand above an object, up to the nearest canvas with a sorting of its own.
int GetStencilDepth(const RectTransform& rect);

// Graphics on the object and below it have to look for their masks again.
void NotifyStencilStateChanged(const Component& mask);

} // namespace MaskUtilities

} // namespace Engine
