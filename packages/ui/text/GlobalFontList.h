#pragma once

#include "engine/fonts/Font.h"
#include "packages/ui/utils/AOverrideSets.h"

#include <string>
#include <vector>

namespace UI
{

// The game's fonts. Texts name them by their keys, so that a language can bring its own for all of them at once.
class GlobalFontList : public AOverrideSets
{
public:
    struct GlobalFont
    {
        std::string m_key;
        Engine::Ref<Engine::Font> m_font;

        void Visit(Engine::Archive& archive);
    };
    struct OverrideFontSet
    {
        std::string m_name;
        std::vector<GlobalFont> m_overrideFonts;

        void Visit(Engine::Archive& archive);
    };

    // The one among the settings; none without.
    static GlobalFontList* Instance();

    // The active set's font, else the default one; none for an unknown key.
    Engine::Font* GetFont(std::string_view key) const;

    std::vector<GlobalFont> m_defaultFonts;
    std::vector<OverrideFontSet> m_overrideFontSets;

    static void Describe(Engine::TypeBuilder<GlobalFontList>& type);

protected:
    std::size_t OverrideSetCount() const override { return m_overrideFontSets.size(); }
    std::string_view OverrideSetName(std::size_t index) const override { return m_overrideFontSets[index].m_name; }
    std::string_view Kind() const override { return "font"; }
};

} // namespace UI
