/*
 * Keeps a list of material copies, one for each pair of base material and stencil state, and
 * counts their users. Add finds or makes a copy and raises its count; Remove lowers it and
 * destroys the copy with the last user. So each Add needs one Remove, given the material that Add
 * returned and not the base.
 */
#include "engine/ui/graphics/StencilMaterial.h"

#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "engine/text/Format.h"

#include <algorithm>

namespace Engine
{

namespace
{
const ApplicationState<StencilMaterials> s_materials;
} // namespace

StencilMaterials& StencilMaterials::Current()
{
    return *s_materials;
}

Material* StencilMaterials::Add(Material* baseMaterial, const StencilState& state)
{
    if (!baseMaterial || (state.m_stencilId <= 0 && state.m_colourMask == StencilState::AllColours))
        return baseMaterial;
    // All six are needed, so the first one lacking ends the attempt before a copy is made or
    // counted.
    for (const char* property :
         {"_Stencil", "_StencilOp", "_StencilComp", "_StencilReadMask", "_StencilWriteMask", "_ColorMask"})
    {
        if (baseMaterial->Has(property))
            continue;
        Console::Current().Write(
            MessageType::Warning, Format("Material {0} doesn't have {1} property", baseMaterial->Name(), property),
            baseMaterial);
        return baseMaterial;
    }

    // Every field of the state has to match, masks included, since a shared copy carries just one
    // set of values.
    const auto known = std::ranges::find_if(
        m_entries,
        [&](const Entry& entry) { return entry.m_baseMaterial.Get() == baseMaterial && entry.m_state == state; });
    if (known != m_entries.end())
    {
        ++known->m_count;
        return known->m_customMaterial.Get();
    }

    Material& material = Material::Create(*baseMaterial);
    material.SetName(Format(
        "Stencil Id:{0}, Op:{1}, Comp:{2}, WriteMask:{3}, ReadMask:{4}, ColorMask:{5} ({6})", state.m_stencilId,
        EnumToText(state.m_operation), EnumToText(state.m_compareFunction), state.m_writeMask, state.m_readMask,
        state.m_colourMask, baseMaterial->Name()));
    material.Set("_Stencil", state.m_stencilId);
    material.Set("_StencilOp", int(state.m_operation));
    material.Set("_StencilComp", int(state.m_compareFunction));
    material.Set("_StencilReadMask", state.m_readMask);
    material.Set("_StencilWriteMask", state.m_writeMask);
    material.Set("_ColorMask", state.m_colourMask);
    // Clear pixels matter only where drawing writes to the stencil: Replace with a write mask of
    // 255 turns the keyword on, Keep or a mask of 0 turns it off.
    material.SetKeyword("UI_ALPHACLIP", state.m_operation != StencilOperation::Keep && state.m_writeMask > 0);
    m_entries.push_back({baseMaterial, &material, 1, state});
    return &material;
}

void StencilMaterials::Remove(Material* material)
{
    // Null is ruled out here, so it can't match an entry whose reference is empty.
    const auto entry = std::ranges::find_if(
        m_entries, [&](const Entry& known) { return material && known.m_customMaterial.Get() == material; });
    // The end is tested before the count is touched. After two equal calls of Add, the first
    // Remove leaves 1 and returns, and the second goes on to destroy.
    if (entry == m_entries.end() || --entry->m_count > 0)
        return;
    DestroyImmediate(material);
    m_entries.erase(entry);
}

} // namespace Engine
