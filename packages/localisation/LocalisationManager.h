#pragma once

#include "engine/events/Event.h"
#include "packages/core/singletons/Singleton.h"
#include "packages/localisation/LanguageDetails.h"
#include "packages/localisation/LocalisationSet.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Localisation
{

// What a text has places for.
using Parameter = std::variant<std::string, std::int64_t, double>;

// Turns the ids of texts into the player's language:
//
//     texts.Translate("settings.enabled");
//     texts.Translate("friends.sendcode", {{roomCode}});
//
// The language is the one that the player chose, or the device's; English when there are no texts of that. Texts come
// from several sets, and the first one that has an id counts.
class LocalisationManager : public Core::Singleton<LocalisationManager>
{
public:
    static constexpr std::string_view LANGUAGE_KEY = "Tavelu.Localisation.CurrentLanguage";

    // "#" and the id for one that no set has. A text whose places don't fit its parameters comes as it stands.
    std::string Translate(std::string_view id) const { return Translate(id, {}); }
    std::string Translate(std::string_view id, std::span<const Parameter> parameters) const;
    // None for such an id.
    std::optional<std::string> TryTranslate(std::string_view id, std::span<const Parameter> parameters = {}) const;

    const std::string& CurrentLanguage() const { return m_currentLanguage; }
    const LanguageDetails& CurrentLanguageDetails() const { return *m_currentLanguageDetails; }
    BidiMode GlobalBidiMode() const { return m_currentLanguageDetails->m_bidiMode; }
    std::vector<std::string> SupportedLanguages() const; // In alphabetical order.

    // The language, or where its texts come from. Everything that shows texts listens.
    Engine::Event<>& OnLanguageChanged() { return m_onLanguageChanged; }

    // Ends with whether there are texts of the language; otherwise the old one stays. One change waits for another.
    Engine::Task<bool> ChangeLanguage(std::string language);
    // For the next start too.
    void SaveLanguageSetting() const;
    Engine::Task<> ResetLanguageSetting();
    bool IsSystemDefault() const;
    // The key for the device's language.
    virtual std::string GetSystemLocale() const;

    Engine::Task<> AddLocalisationSetAsync(LocalisationManifest& manifest);
    void RemoveLocalisationSet(const LocalisationManifest& manifest);

    Engine::Ref<LocalisationAssetManifest> m_defaultLocalisationManifest; // Joins in when the setting is reset.

    void OnWake() override;
    static void Describe(Engine::TypeBuilder<LocalisationManager>& type);

private:
    const std::string* Find(std::string_view id) const;
    std::string SavedLanguage() const;
    Engine::Task<bool> LoadAsync(std::string language);
    void UseLanguage(std::string language);

    // The first one that has an id counts. One that goes may still be loading.
    std::vector<std::shared_ptr<LocalisationSet>> m_localisationSets;
    LocalisationSet m_english{nullptr}; // For what hasn't been translated yet.
    std::string m_currentLanguage;
    const LanguageDetails* m_currentLanguageDetails = nullptr;
    LanguageDetails m_unknownLanguage; // For a language that isn't in the table.
    bool m_isLoading = false;
    Engine::Event<> m_onLanguageChanged;
};

// The id of a text together with what it has places for.
struct LocalisedValue
{
    std::string m_key;
    std::vector<Parameter> m_values = {};

    bool IsValid() const { return !m_key.empty(); }
    std::string ToString(const LocalisationManager& texts) const { return texts.Translate(m_key, m_values); }
};

} // namespace Localisation
