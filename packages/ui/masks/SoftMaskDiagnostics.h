#pragma once

#include "packages/ui/masks/SoftMask.h"

// Finds out why something below a mask isn't faded as it should be. Objects that are switched off count, too.
namespace UI::SoftMaskDiagnostics
{

// The mask with those above it, of which SoftMask::MaxNestedDepth count.
int GetMaskDepth(const SoftMask& mask);
// Masks below an object that lie within so many others there that the outer ones are lost.
std::vector<SoftMask*> FindNestedMasksTooDeep(const Engine::GameObject& parent);

// Those below an object that have a graphic, but nothing that lets a mask fade it.
std::vector<Engine::GameObject*> FindChildrenWithoutMaskables(const Engine::GameObject& parent);
// Those below the mask that have no graphic, or one whose shader can't be masked.
std::vector<SoftMaskable*> FindUnsupportedSoftmaskables(const SoftMask& mask);

} // namespace UI::SoftMaskDiagnostics
