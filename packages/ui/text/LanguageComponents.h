#pragma once

#include "packages/localisation/LocalisationManager.h"
#include "packages/ui/text/SmartText.h"

namespace UI
{

// The base of components that are set by the player's language, now and whenever it changes.
class ALanguageFollower : public Engine::Component
{
public:
    void OnEnable() override;
    void OnDisable() override { m_languageChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<ALanguageFollower>& type) { type.Base<Engine::Component>(); }

protected:
    virtual void Apply(const Localisation::LocalisationManager& texts) = 0;

private:
    Engine::Subscription<> m_languageChanged;
};

// Keeps a text on the side where lines begin, or on the other.
class JustifyByLanguageDirection : public ALanguageFollower
{
public:
    enum class JustifyModes
    {
        LeftAlignedInEnglish,
        RightAlignedInEnglish
    };

    JustifyModes m_justifyMode = JustifyModes::LeftAlignedInEnglish;
    Engine::Ref<SmartText> m_text; // The one on its object when none is set.

    static void Describe(Engine::TypeBuilder<JustifyByLanguageDirection>& type);

protected:
    void Apply(const Localisation::LocalisationManager& texts) override;
};
constexpr auto EnumNames(JustifyByLanguageDirection::JustifyModes)
{
    using enum JustifyByLanguageDirection::JustifyModes;
    return Engine::NamesBetween<LeftAlignedInEnglish, RightAlignedInEnglish>();
}

// Mirrors an object, such as an arrow, for languages that are written from right to left.
class MirrorForRtl : public ALanguageFollower
{
protected:
    void Apply(const Localisation::LocalisationManager& texts) override;
};

// Shows its object only in some languages.
class ShowForSpecificLanguage : public ALanguageFollower
{
public:
    std::vector<std::string> m_whichLanguages;

    // It switches its own object off, and has to hear of the next language all the same.
    void OnWake() override;
    void OnEnable() override {}
    void OnDisable() override {}
    static void Describe(Engine::TypeBuilder<ShowForSpecificLanguage>& type);

protected:
    void Apply(const Localisation::LocalisationManager& texts) override;
};

// Gives all texts the fonts of the player's language: a set of the GlobalFontList. Those without one have its defaults.
class LanguageGlobalFontSwitcher : public ALanguageFollower
{
public:
    struct LanguageFontOverride
    {
        std::string m_language;
        std::string m_override; // The set's name.

        void Visit(Engine::Archive& archive);
    };
    std::vector<LanguageFontOverride> m_languageFontOverrides;

    static void Describe(Engine::TypeBuilder<LanguageGlobalFontSwitcher>& type);

protected:
    void Apply(const Localisation::LocalisationManager& texts) override;
};

} // namespace UI
