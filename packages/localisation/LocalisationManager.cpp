#include "packages/localisation/LocalisationManager.h"

#include "engine/async/FrameLoop.h"
#include "engine/objects/Values.h"
#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/core/platform/parameters/Parameters.h"
#include "packages/core/text/StringUtils.h"
#include "packages/localisation/LogID.h"

#include <set>

namespace Localisation
{

namespace
{

using Core::Log;

const Engine::RegisteredType<LocalisationManager> s_manager;

constexpr std::size_t MostParameters = 8;

Engine::FormatArgument ArgumentAt(std::span<const Parameter> parameters, std::size_t index)
{
    if (index >= parameters.size())
        return false;
    const Parameter& parameter = parameters[index];
    if (const auto* text = std::get_if<std::string>(&parameter))
        return *text;
    if (const auto* number = std::get_if<std::int64_t>(&parameter))
        return *number;
    return std::get<double>(parameter);
}

std::string Fill(std::string_view format, std::span<const Parameter> parameters, const Engine::NumberStyle& numbers)
{
    const auto at = [&](std::size_t index) { return ArgumentAt(parameters, index); };
    const Engine::FormatArgument arguments[MostParameters] = {at(0), at(1), at(2), at(3), at(4), at(5), at(6), at(7)};
    std::string text;
    Engine::AppendFormat(numbers, text, format, std::span(arguments, std::min(parameters.size(), MostParameters)));
    return text;
}

} // namespace

// ---- Texts ---------------------------------------------------------------------------------------------------------

const std::string* LocalisationManager::Find(std::string_view id) const
{
    for (const std::shared_ptr<LocalisationSet>& set : m_localisationSets)
        if (const std::string* text = set->Find(id))
            return text;
    return m_english.Find(id);
}

std::string LocalisationManager::Translate(std::string_view id, std::span<const Parameter> parameters) const
{
    if (id.empty())
        return {};
    std::optional<std::string> text = TryTranslate(id, parameters);
    return text ? *std::move(text) : "#" + std::string(id);
}

std::optional<std::string>
LocalisationManager::TryTranslate(std::string_view id, std::span<const Parameter> parameters) const
{
    const std::string* text = Find(id);
    if (!text)
        return std::nullopt;
    if (parameters.empty())
        return *text;
    try
    {
        return Fill(*text, parameters, m_currentLanguageDetails->m_numbers);
    }
    catch (const Engine::FormatError& error)
    {
        Log::Warning(
            LogID::LOCALISATION,
            "Exception while formatting string id: {0}, format string: {1}, parameters: {2}. E: {3}", id, *text,
            parameters.size(), error.what());
        return *text;
    }
}

std::vector<std::string> LocalisationManager::SupportedLanguages() const
{
    std::set<std::string> languages;
    for (const std::shared_ptr<LocalisationSet>& set : m_localisationSets)
        if (const LocalisationManifest* manifest = set->Manifest())
            languages.insert(manifest->m_supportedLanguages.begin(), manifest->m_supportedLanguages.end());
    return {languages.begin(), languages.end()};
}

// ---- The language --------------------------------------------------------------------------------------------------

void LocalisationManager::OnWake()
{
    Core::Singleton<LocalisationManager>::OnWake();
    LocalisationSet& base =
        *m_localisationSets.emplace_back(std::make_shared<LocalisationSet>(LocalisationBaseManifest::LoadResource()));
    m_english = base;
    m_english.Load("english");
    std::string language = SavedLanguage();
    if (language != "english" && !base.Load(language))
        language = "english";
    UseLanguage(std::move(language));
}

void LocalisationManager::UseLanguage(std::string language)
{
    m_currentLanguage = std::move(language);
    m_currentLanguageDetails = LanguageTable::Current().Find(m_currentLanguage);
    if (!m_currentLanguageDetails)
    {
        Log::Error(LogID::LOCALISATION, "Can't find language detail: {0}", m_currentLanguage);
        m_unknownLanguage = {};
        m_unknownLanguage.m_key = m_unknownLanguage.m_title = m_currentLanguage;
        m_currentLanguageDetails = &m_unknownLanguage;
    }
    m_onLanguageChanged.Raise();
}

Engine::Task<bool> LocalisationManager::ChangeLanguage(std::string language)
{
    while (m_isLoading)
        co_await Engine::NextFrame();
    if (language == m_currentLanguage)
        co_return true;
    m_isLoading = true;
    std::exception_ptr error;
    bool isLoaded = false;
    try
    {
        isLoaded = co_await LoadAsync(language);
    }
    catch (...)
    {
        error = std::current_exception();
    }
    m_isLoading = false;
    if (error)
        std::rethrow_exception(error);
    if (isLoaded)
        UseLanguage(std::move(language));
    co_return isLoaded;
}

// A set without the language keeps the texts that it has.
Engine::Task<bool> LocalisationManager::LoadAsync(std::string language)
{
    int successCount = 0;
    const std::vector<std::shared_ptr<LocalisationSet>> sets = m_localisationSets;
    for (const std::shared_ptr<LocalisationSet>& set : sets)
        successCount += co_await set->LoadAsync(language);
    if (successCount < 1)
        Log::Warning(LogID::LOCALISATION, "successCount < 1, no successes: {0}", successCount);
    co_return successCount > 0;
}

std::string LocalisationManager::SavedLanguage() const
{
    return Core::DefaultSave::Instance().GetString(LANGUAGE_KEY, GetSystemLocale(), 0);
}

void LocalisationManager::SaveLanguageSetting() const
{
    Core::DefaultSave& save = Core::DefaultSave::Instance();
    save.SetString(LANGUAGE_KEY, m_currentLanguage, 0);
    save.Save();
}

Engine::Task<> LocalisationManager::ResetLanguageSetting()
{
    Core::DefaultSave& save = Core::DefaultSave::Instance();
    save.RemoveKey(LANGUAGE_KEY, 0);
    save.Save();
    if (m_defaultLocalisationManifest)
        co_await AddLocalisationSetAsync(*m_defaultLocalisationManifest);
    if (!co_await ChangeLanguage(GetSystemLocale()))
        co_await ChangeLanguage("english");
}

bool LocalisationManager::IsSystemDefault() const
{
    return !Core::DefaultSave::Instance().ContainsKey(LANGUAGE_KEY, 0);
}

std::string LocalisationManager::GetSystemLocale() const
{
    using Engine::SystemLanguage;
    const Engine::Device& device = Engine::Device::Current();
    const SystemLanguage system = device.m_systemLanguage;
    const std::string language = Core::StringUtils::ToLower(Core::Parameters::Language());
    const std::string country = Core::StringUtils::ToLower(device.m_country);
    const auto isIn = [](const std::string& text, std::initializer_list<std::string_view> list)
    { return std::ranges::find(list, text) != list.end(); };

    if (language.starts_with("ms"))
        return "malay";
    if (system == SystemLanguage::Spanish && isIn(country, {"mx", "us"}))
        return "spanish_mexican";
    if (system == SystemLanguage::Portuguese && country == "br")
        return "portuguese_brazillian";
    if (isIn(language, {"mi", "mao", "mri"}))
        return "maori";
    if (language == "zh" && isIn(country, {"tw", "hk", "mo"}))
        return "chinese_traditional";
    if (language == "fil")
        return "filipino";
    if (language.starts_with("id") || language.starts_with("in"))
        return "indonesian";

    switch (system)
    {
    case SystemLanguage::Chinese:
    case SystemLanguage::ChineseSimplified:
        return "chinese_simplified";
    case SystemLanguage::ChineseTraditional:
        return "chinese_traditional";
    case SystemLanguage::SerboCroatian:
        return "croatian";
    default:
        break;
    }
    // All others are called as their texts are.
    const std::string key = Core::StringUtils::ToLower(ToText(system));
    const std::vector<std::string> languages = SupportedLanguages();
    return std::ranges::find(languages, key) == languages.end() ? "english" : key;
}

// ---- More sources of texts -----------------------------------------------------------------------------------------

Engine::Task<> LocalisationManager::AddLocalisationSetAsync(LocalisationManifest& manifest)
{
    while (m_isLoading)
        co_await Engine::NextFrame();
    const auto isIt = [&manifest](const auto& set) { return set->Manifest() == &manifest; };
    if (std::ranges::any_of(m_localisationSets, isIt))
    {
        Log::Error(LogID::LOCALISATION, "Unable to add '{0}' localisation set. Duplication found!", manifest.Name());
        co_return;
    }
    m_isLoading = true;
    auto set = std::make_shared<LocalisationSet>(&manifest);
    std::exception_ptr error;
    try
    {
        co_await set->LoadAsync(m_currentLanguage);
    }
    catch (...)
    {
        error = std::current_exception();
    }
    m_isLoading = false;
    if (error)
        std::rethrow_exception(error);
    m_localisationSets.push_back(std::move(set));
    std::ranges::stable_sort(
        m_localisationSets, std::ranges::greater(), [](const auto& added) { return added->SortingOrder(); });
    m_onLanguageChanged.Raise();
}

void LocalisationManager::RemoveLocalisationSet(const LocalisationManifest& manifest)
{
    std::erase_if(m_localisationSets, [&](const auto& set) { return set->Manifest() == &manifest; });
}

void LocalisationManager::Describe(Engine::TypeBuilder<LocalisationManager>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&LocalisationManager::m_defaultLocalisationManifest>();
}

} // namespace Localisation
