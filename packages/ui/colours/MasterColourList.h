#pragma once

#include "engine/events/Event.h"
#include "engine/maths/Vector.h"
#include "engine/objects/Asset.h"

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
// replaces some of them, changes everything at once.
class MasterColourList : public Engine::Asset
{
public:
    static constexpr int NoOverride = -1;

    // The one among the settings; none without.
    static MasterColourList* Instance();

    // The active set's colour, else the palette's. An unknown key gives a magenta that nobody overlooks.
    MasterColour GetColour(std::string_view colourKey) const;

    // An index or name that there isn't leaves everything as it is.
    void SetActiveOverride(int index);
    void SetActiveOverride(std::string_view overrideName);
    void UnsetActiveOverride();
    int ActiveOverrideIndex() const { return m_activeOverrideIndex; }
    // Raised by these.
    Engine::Event<> m_overrideSetChanged;

    std::vector<MasterColour> m_masterColours;
    std::vector<OverrideColourList> m_overrideColourSets;

    static void Describe(Engine::TypeBuilder<MasterColourList>& type);

private:
    int m_activeOverrideIndex = NoOverride;
};

} // namespace UI
