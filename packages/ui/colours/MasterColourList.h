#pragma once

#include "engine/scenes/IPalette.h"
#include "packages/ui/utils/AOverrideSets.h"

#include <string>
#include <vector>

namespace UI
{

struct MasterColour
{
    std::string m_key;
    Engine::Colour m_colour;
    bool m_overrideAlpha = true; // Otherwise whoever shows the colour says how opaque it is.

    void Visit(Engine::Archive& archive);
};

struct OverrideColourList
{
    std::string m_name;
    std::vector<MasterColour> m_overrideColours;

    void Visit(Engine::Archive& archive);
};

// The game's palette. The interface names its colours by their keys, so that another palette, or a set of colours that
// replaces some of them, changes everything at once. Scenes and templates name them, too, and keep what they were
// loaded with.
class MasterColourList : public AOverrideSets, public Engine::IPalette
{
public:
    // The one among the settings, or else the content's; none without.
    static MasterColourList* Instance();

    // The active set's colour, else the palette's. An unknown key gives a magenta that nobody overlooks.
    MasterColour GetColour(std::string_view colourKey) const;
    // Of the palette itself.
    const Engine::Colour* FindColour(std::string_view name) const override;

    std::vector<MasterColour> m_masterColours;
    std::vector<OverrideColourList> m_overrideColourSets;

    static void Describe(Engine::TypeBuilder<MasterColourList>& type);

protected:
    std::size_t OverrideSetCount() const override { return m_overrideColourSets.size(); }
    std::string_view OverrideSetName(std::size_t index) const override { return m_overrideColourSets[index].m_name; }
    std::string_view Kind() const override { return "colour"; }
};

} // namespace UI
