#pragma once

#include "engine/maths/Vector.h"

#include <filesystem>
#include <string>

namespace Engine
{

enum class SystemLanguage
{
    Afrikaans,
    Arabic,
    Basque,
    Belarusian,
    Bulgarian,
    Catalan,
    Chinese,
    Czech,
    Danish,
    Dutch,
    English,
    Estonian,
    Faroese,
    Finnish,
    French,
    German,
    Greek,
    Hebrew,
    Hungarian,
    Icelandic,
    Indonesian,
    Italian,
    Japanese,
    Korean,
    Latvian,
    Lithuanian,
    Norwegian,
    Polish,
    Portuguese,
    Romanian,
    Russian,
    SerboCroatian,
    Slovak,
    Slovenian,
    Spanish,
    Swedish,
    Thai,
    Turkish,
    Ukrainian,
    Vietnamese,
    ChineseSimplified,
    ChineseTraditional,
    Unknown,
    Hindi
};

// The enumerator's name: "French".
std::string ToText(SystemLanguage language);

enum class Platform
{
    Desktop,
    Android
};

// The phone that an application runs on, as far as the code asks about it. Plain values: tests and programs set them.
struct Device
{
    static constexpr int NeverSleep = -1;
    static constexpr int SystemSleepTimeout = -2;

    int m_screenWidth = 1080;
    int m_screenHeight = 2340;
    float m_dpi = 420;
    Rect m_safeArea{0, 0, 1080, 2340};
    int m_sleepTimeout = SystemSleepTimeout;
    SystemLanguage m_systemLanguage = SystemLanguage::English;
    std::string m_country = "US";
    bool m_isConnected = true; // To the internet.
    std::string m_clipboard;

    Platform m_platform = Platform::Desktop;
    std::string m_model = "Desktop";
    std::string m_operatingSystem = "Linux";
    std::string m_uniqueIdentifier;
    std::string m_advertisingIdentifier; // Empty when the user doesn't give one.
    std::string m_applicationIdentifier = BuiltName();
    std::string m_applicationVersion = BuiltVersion();

    // Where the application may write; it is made at the first write.
    std::filesystem::path m_persistentFolder;
    // Where the files lie that are delivered with the application as they are.
    std::filesystem::path m_streamingAssetsFolder;

    // Tooling shows colours in the console, and builds scenes without playing them.
    bool m_isEditor = false;
    bool m_isPlaying = true;

    static Device& Current();

    // The application's name and version, from the build's settings and nowhere else.
    static std::string BuiltName();
    static std::string BuiltVersion();
};

} // namespace Engine
