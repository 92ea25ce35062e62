#include "engine/application/Application.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/AssetBundleManifest.h"
#include "tools/pack_bundles/packer/BundlePacker.h"

#include <fstream>
#include <map>

#include <gtest/gtest.h>

namespace
{

class BundlePackerTest : public testing::Test
{
protected:
    ~BundlePackerTest() override { std::filesystem::remove_all(m_folder); }

    // The error, or an empty text.
    std::string Pack(const std::map<std::string, std::string>& files)
    {
        std::filesystem::remove_all(m_folder);
        for (const auto& [path, text] : files)
        {
            std::filesystem::create_directories((m_folder / "source" / path).parent_path());
            std::ofstream(m_folder / "source" / path) << text;
        }
        try
        {
            Tools::PackBundles(m_folder / "source", m_folder);
            return "";
        }
        catch (const std::exception& error)
        {
            return error.what();
        }
    }

    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("packer" + std::to_string(getpid()));
};

} // namespace

TEST_F(BundlePackerTest, ReferencesBecomeDependencies)
{
    EXPECT_EQ(
        Pack(
            {{"a/A.json", R"({"next": ["Bundles/b/B#3", "Bundles/a/A"]})"},
             {"b/B.json", R"({"next": "Bundles/c/deep/raw.bin"})"},
             {"c/deep/raw.bin", "{"},
             {"c/C.json", R"({"next": "Bundles/a/A"})"},
             {"d/D.json", R"({"icon": {"m_assetBundle": "a", "m_assetName": "A", "m_subAssetName": ""}})"}}),
        "");

    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const auto bundle = Engine::AssetBundle::Open(m_folder / "AssetBundles/android");
    const auto* manifest = bundle->LoadAsset<Engine::AssetBundleManifest>("AssetBundleManifest");
    using Names = std::vector<std::string>;
    EXPECT_EQ(manifest->Find("a").m_dependencies, (Names{"b", "c"}));
    EXPECT_EQ(manifest->Find("b").m_dependencies, (Names{"c", "a"}));
    EXPECT_EQ(manifest->Find("d").m_dependencies, Names());
    EXPECT_EQ(Engine::AssetBundle::Open(m_folder / "AssetBundles/c")->Read("deep/raw.bin"), "{");
}

TEST_F(BundlePackerTest, AnErrorNamesThePlace)
{
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"a/A.json", "{", "a/A.json: "},
        {"a/A.json", R"({"list": [{"next": "Bundles/a/B"}]})", "a/A.json: /list/0/next: there is no 'a/B'"},
        {"a/A.json", R"({"next": "Bundles/b"})", "a/A.json: /next: there is no 'b'"},
        {"a/A.json", R"({"i": {"m_assetBundle": "a", "m_assetName": "A", "m_subAssetName": "B"}})",
         "a/A.json: /i/m_assetName: there is no 'a/A/B'"},
        {"a/bundle.json", R"({"asset": {"type": "Tools::BundleSettings", "m_inMemory": true}})",
         "unknown field 'm_inMemory'"},
        {"a/bundle.json", "{}", "there are no bundle settings"},
        {"linux/A.json", "{}", "The bundle needs another name: linux"}};
    for (const auto& [path, text, error] : cases)
        EXPECT_NE(Pack({{path, text}}).find(error), std::string::npos) << text << "\n" << Pack({{path, text}});
}
