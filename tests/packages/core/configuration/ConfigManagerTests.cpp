/*
 * Checks a manager that keeps one asset for each family of types, and that the log settings it
 * brings in decide which lines reach the console. Each test makes an application's context current
 * before it touches the manager or the log.
 */
#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "packages/core/configuration/ConfigManager.h"
#include "packages/core/logging/AutoEngineLogInitializer.h"
#include "packages/core/logging/Log.h"
#include "packages/core/logging/LogID.h"

#include <gtest/gtest.h>

using namespace Core;

namespace
{
class Sound : public Engine::Asset
{
public:
    static void Describe(Engine::TypeBuilder<Sound>& type) { type.Base<Engine::Asset>(); }
};
// Has no description of its own and shares its base's slot in the manager.
class LoudSound : public Sound
{
};
} // namespace

TEST(ConfigManager, HoldsOneAssetOfEachFamily)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    ConfigManager& manager = ConfigManager::Instance();
    EXPECT_EQ(manager.GetConfig<Engine::Asset>(), nullptr);

    Sound& sound = Engine::Asset::Create<Sound>();
    LoudSound& loud = Engine::Asset::Create<LoudSound>();
    manager.SetConfig(Engine::Asset::Create<LogConfigCollectionSO>());
    manager.SetConfig(sound);
    manager.SetConfig(loud);
    // The later asset of a family replaces the earlier one, and asking for the base type yields
    // the derived asset.
    EXPECT_EQ(manager.GetConfig<Sound>(), &loud);
    manager.SetConfig(sound);
    EXPECT_EQ(manager.GetConfig<Sound>(), &sound);
    // The slot now holds a plain Sound, which is no LoudSound, so the answer is null. The log
    // settings are of another family and stay.
    EXPECT_EQ(manager.GetConfig<LoudSound>(), nullptr);
    EXPECT_NE(manager.GetConfig<LogConfigCollectionSO>(), nullptr);
}

TEST(ConfigManager, BringsTheProjectsLogSettings)
{
    using Files = std::map<std::string, std::string, std::less<>>;
    Engine::Application application(
        {.m_assets = std::make_shared<Engine::MemorySource>(Files{
             {"Resources/ConfigManagerData.json",
              R"({"asset": {"type": "Core::ConfigManager", "AllConfigs": ["Log"]}})"},
             {"Log.json", R"({"asset": {"type": "Core::LogConfigCollectionSO", "AllConfigs": [
                                             {"CategoryName": "Core", "EnabledLogLevels": "Verbose, Warning",
                                              "IncludeTimestamp": false}]}})"}})});
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    Engine::GameObject::Create("log").AddComponent<AutoEngineLogInitializer>();
    // The enabled levels are a set and no threshold: Verbose and Warning pass, while Info and
    // Error are dropped. Without the timestamp the lines can be compared exactly.
    Log::Verbose(LogID::CORE, "shown");
    Log::Info(LogID::CORE, "dropped");
    Log::Warning(LogID::CORE, "shown, too");
    Log::Error(LogID::CORE, "dropped");
    EXPECT_EQ(
        console.Lines(),
        (std::vector<Engine::ConsoleCapture::Line>{
            {Engine::MessageType::Log, "[Core] shown"}, {Engine::MessageType::Warning, "[Core] shown, too"}}));
}
