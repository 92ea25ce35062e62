/*
 * Loads a ProjectConfig from files held in memory and looks up the settings it lists, by template
 * argument and by runtime type.
 */
#include "engine/application/Application.h"
#include "engine/scenes/AssetSource.h"
#include "packages/core/projectsetup/ProjectConfig.h"

#include <gtest/gtest.h>

using Core::ProjectConfig;

namespace Test
{
class Sound : public Engine::Asset
{
public:
    static void Describe(Engine::TypeBuilder<Sound>& type) { type.Base<Engine::Asset>(); }
};
class LoudSound : public Sound
{
};
// Registration lets the "type" entry in Loud.json find this class by name.
const Engine::RegisteredType<LoudSound> s_loudSound;
} // namespace Test

using Test::LoudSound;
using Test::Sound;

TEST(ProjectConfig, HoldsTheBuildsValuesAndSettings)
{
    using Files = std::map<std::string, std::string, std::less<>>;
    // The entry "Loud" in Configs leads to the file Loud.json.
    Engine::Application application(
        {.m_assets = std::make_shared<Engine::MemorySource>(Files{
             {"Resources/ProjectConfig.json",
              R"({"asset": {"type": "Core::ProjectConfig", "m_appShortName": "RIRO", "Configs": ["Loud"]}})"},
             {"Loud.json", R"({"asset": {"type": "Test::LoudSound"}})"}})});
    const Engine::Context::Scope current(application.GetContext());
    const ProjectConfig& config = ProjectConfig::Instance();
    EXPECT_EQ(config.m_appShortName, "RIRO");
    // The template finds a LoudSound when asked for its base, while the look-up by runtime type
    // wants the exact type and returns null for Sound.
    EXPECT_NE(config.GetConfig<Sound>(), nullptr);
    EXPECT_EQ(config.GetConfig(Engine::Type::Of<Sound>()), nullptr);
    EXPECT_EQ(config.GetConfig(Engine::Type::Of<LoudSound>()), config.GetConfig<LoudSound>());
}
