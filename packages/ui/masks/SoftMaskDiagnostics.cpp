#include "packages/ui/masks/SoftMaskDiagnostics.h"

#include "engine/ui/graphics/Graphic.h"

namespace UI::SoftMaskDiagnostics
{

namespace
{

// Up to an object that isn't counted itself; to the root without one.
int CountMasksAbove(const SoftMask& mask, const Engine::GameObject* end)
{
    int count = 0;
    for (const Engine::GameObject* place = mask.GetGameObject().Parent(); place && place != end;
         place = place->Parent())
        count += place->GetComponent<SoftMask>() != nullptr;
    return count;
}

} // namespace

int GetMaskDepth(const SoftMask& mask)
{
    return 1 + CountMasksAbove(mask, nullptr);
}

std::vector<SoftMask*> FindNestedMasksTooDeep(const Engine::GameObject& parent)
{
    std::vector<SoftMask*> found;
    for (SoftMask* mask : parent.GetComponentsInChildren<SoftMask>(true))
        if (&mask->GetGameObject() != &parent && CountMasksAbove(*mask, &parent) >= int(SoftMask::MaxNestedDepth))
            found.push_back(mask);
    return found;
}

std::vector<Engine::GameObject*> FindChildrenWithoutMaskables(const Engine::GameObject& parent)
{
    std::vector<Engine::GameObject*> found;
    for (const auto* graphic : parent.GetComponentsInChildren<Engine::Graphic>(true))
        if (Engine::GameObject& object = graphic->GetGameObject();
            &object != &parent && !object.GetComponent<SoftMaskable>() && !object.GetComponent<SoftMask>())
            found.push_back(&object);
    return found;
}

std::vector<SoftMaskable*> FindUnsupportedSoftmaskables(const SoftMask& mask)
{
    std::vector<SoftMaskable*> maskables = mask.GetGameObject().GetComponentsInChildren<SoftMaskable>(true);
    std::erase_if(
        maskables,
        [](const SoftMaskable* maskable)
        {
            auto* graphic = maskable->GetComponent<Engine::Graphic>();
            const Engine::Material* material = graphic ? graphic->GetMaterial() : nullptr;
            return material && SoftMask::IsValidShader(*material);
        });
    return maskables;
}

} // namespace UI::SoftMaskDiagnostics
