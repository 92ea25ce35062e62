#pragma once

#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/UIImage.h"

namespace UI
{

// Cuts its graphic's shape out of the fills that come after it.
class InverseStencilMaskHole : public Engine::Mask
{
public:
    static void Describe(Engine::TypeBuilder<InverseStencilMaskHole>& type) { type.Base<Mask>(); }

protected:
    bool IsClearedAgain() const override { return false; }
};

// Shows everywhere but in the holes before it, and closes them again.
class InverseStencilMaskFill : public Engine::UIImage
{
public:
    Engine::Material* GetModifiedMaterial(Engine::Material* baseMaterial) override;
    void OnDisable() override;
    static void Describe(Engine::TypeBuilder<InverseStencilMaskFill>& type) { type.Base<UIImage>(); }

private:
    void SetUnmaskMaterial(Engine::Material* material);

    Engine::Ref<Engine::Material> m_unmaskMaterial;
};

} // namespace UI
