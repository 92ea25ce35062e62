#pragma once

#include "engine/ui/graphics/UIText.h"
#include "packages/localisation/LocalisationManager.h"
#include "packages/ui/text/SmartText.h"

#include <optional>

namespace UI
{

// Shows a text of the player's language by its key, and follows when the language changes. The text takes its
// parameters first, then the replacements from the last to the first, and may end in capitals.
class LocaliseTextBase : public Engine::Component
{
public:
    using Parameters = std::vector<Localisation::Parameter>;

    // These show the text anew at once.
    const std::string& Key() const { return m_key; }
    void SetKey(std::string key);
    void SetText(std::string key, Parameters parameters);
    void SetText(const Localisation::LocalisedValue& value) { SetText(value.m_key, value.m_values); }
    void UpdateParameters(Parameters parameters);
    void Localise();

    // These count from the next time on.
    Parameters m_parameters;
    // Puts a value, or the text that has it as its key, in the place of each such tag.
    void AddReplacement(std::string tag, std::string value, bool localiseValue);
    void RemoveReplacement(std::string_view tag);
    void ClearReplacements() { m_replacements.clear(); }

    Engine::Event<> m_onLocalisationCompleted;

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override { m_languageChanged.Reset(); }
    static void Describe(Engine::TypeBuilder<LocaliseTextBase>& type);

protected:
    // Takes the finished text.
    virtual void SetValue(std::string text) = 0;
    virtual std::string CapitaliseText(const std::string& text) const;

private:
    struct Replacement
    {
        std::string m_tag;
        std::string m_value;
        bool m_localiseValue;
    };

    std::string Translate() const;

    std::string m_key;
    bool m_capitalise = false;
    std::vector<Replacement> m_replacements;
    bool m_started = false;
    Engine::Subscription<> m_languageChanged;
};

class LocaliseText : public LocaliseTextBase
{
public:
    Engine::Ref<Engine::UIText> m_text; // The one on its object when none is set.

    static void Describe(Engine::TypeBuilder<LocaliseText>& type);

protected:
    void SetValue(std::string text) override;
};

class LocaliseSmartText : public LocaliseTextBase
{
public:
    Engine::Ref<SmartText> m_text; // The one on its object when none is set.

    SmartText* TextComponent() const { return m_text ? m_text.Get() : GetComponent<SmartText>(); }
    static void Describe(Engine::TypeBuilder<LocaliseSmartText>& type);

protected:
    void SetValue(std::string text) override;
    std::string CapitaliseText(const std::string& text) const override;
};

// Capitals for texts with tags, which keep theirs.
class RichTextCapitalise
{
public:
    RichTextCapitalise() = delete;

    static std::string ToUpperRichText(std::string_view text, const Localisation::LanguageDetails& language);
};

} // namespace UI
