#pragma once

#include "engine/graphics/Material.h"
#include "engine/text/EnumNames.h"

#include <vector>

namespace Engine
{

// What becomes of the stencil's value where something is drawn, and when it is drawn at all.
enum class StencilOperation
{
    Keep,
    Zero,
    Replace
};
enum class CompareFunction
{
    Equal = 3,
    Always = 8
};
constexpr auto EnumNames(StencilOperation)
{
    return NamesBetween<StencilOperation::Keep, StencilOperation::Replace>();
}
constexpr auto EnumNames(CompareFunction)
{
    return NamesBetween<CompareFunction::Equal, CompareFunction::Always>();
}

struct StencilState
{
    static constexpr int AllColours = 15;

    int m_stencilId = 0;
    StencilOperation m_operation = StencilOperation::Keep;
    CompareFunction m_compareFunction = CompareFunction::Always;
    int m_colourMask = AllColours;
    int m_readMask = 255;
    int m_writeMask = 255;

    bool operator==(const StencilState&) const = default;
};

// Materials that differ from a graphic's own only by what they do with the stencil. Graphics that need the same share
// one, as long as any holds on to it.
class StencilMaterials
{
public:
    // Those of the interface's masks.
    static StencilMaterials& Current();

    // The base itself when there is nothing to change, or its shader has no stencil.
    Material* Add(Material* baseMaterial, const StencilState& state);
    // Gives back what Add gave; others are ignored.
    void Remove(Material* material);

private:
    struct Entry
    {
        Ref<Material> m_baseMaterial;
        Ref<Material> m_customMaterial;
        int m_count;
        StencilState m_state;
    };

    std::vector<Entry> m_entries;
};

} // namespace Engine
