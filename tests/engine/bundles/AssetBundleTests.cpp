/*
 * Checks bundles from writing to reading: what Write makes goes through Open, Load and FromMemory,
 * which must agree on what they give back and what they refuse. Bundles are cut short, damaged bit
 * by bit, and given a false list under a checksum that fits. The last test takes bundles through a
 * cache inside the folder that the fixture makes and removes for each test.
 */
#include "engine/application/Application.h"
#include "engine/bundles/AssetBundle.h"
#include "engine/bundles/BundleCache.h"

#include <filesystem>
#include <fstream>
#include <random>

#include <gtest/gtest.h>
#include <zlib.h>

using namespace Engine;

namespace
{

class AssetBundleTest : public testing::Test
{
protected:
    AssetBundleTest() { std::filesystem::create_directories(m_folder); }
    ~AssetBundleTest() override { std::filesystem::remove_all(m_folder); }

    std::filesystem::path WriteFile(const std::string& bytes) const
    {
        // The unnamed stream closes at the end of this statement, so the bytes are in the file
        // before its path is returned.
        std::ofstream(m_folder / "file", std::ios::binary) << bytes;
        return m_folder / "file";
    }

    // What each way of opening says of the bytes.
    std::vector<std::string> ErrorsOf(const std::string& bytes, const ExpectedBundle& expected = {}) const
    {
        const std::filesystem::path file = WriteFile(bytes);
        std::vector<std::string> errors;
        for (const std::function<AssetBundle::Pointer()>& open :
             std::initializer_list<std::function<AssetBundle::Pointer()>>{
                 [&] { return AssetBundle::Open(file, expected); }, [&] { return AssetBundle::Load(file, expected); },
                 [&] { return AssetBundle::FromMemory(bytes, expected); }})
        {
            // A refusal adds one message, so three errors mean that each way refused and none that
            // each accepted. Another type of exception isn't caught here and fails the test.
            try
            {
                open();
            }
            catch (const AssetBundleError& error)
            {
                errors.emplace_back(error.what());
            }
        }
        return errors;
    }

    Application m_application;
    // Declared after m_application, whose context it takes, and so destroyed before it.
    Context::Scope m_current{m_application.GetContext()};
    // The process id keeps test programs that run at the same time out of each other's folders.
    std::filesystem::path m_folder = std::filesystem::path(testing::TempDir()) / ("bundles" + std::to_string(getpid()));
    std::mt19937 m_random{std::random_device{}()};
};

} // namespace

TEST_F(AssetBundleTest, GivesBackEveryFile)
{
    std::map<std::string, std::string> files = {{"empty", ""}, {"folder/a.json", "{}"}};
    std::string& large = files["large"];
    // Two and a half chunks, so the content crosses chunk borders and ends inside a chunk.
    large.resize(AssetBundle::ChunkSize * 5 / 2);
    std::ranges::generate(large, [&] { return char(m_random()); });

    const std::string bytes = AssetBundle::Write(files);
    std::atomic<float> progress = 0;
    for (const AssetBundle::Pointer& bundle :
         {AssetBundle::Open(WriteFile(bytes), {}, &progress), AssetBundle::Load(WriteFile(bytes)),
          AssetBundle::FromMemory(bytes)})
    {
        for (const auto& [path, content] : files)
            EXPECT_TRUE(bundle->Read(path) == content) << path;
        // Only whole paths are found: the folder part of "folder/a.json" is no file.
        EXPECT_EQ(bundle->Read("folder"), std::nullopt);
    }
    // Only Open was given the counter, which must stand at 1 once it is done.
    EXPECT_EQ(progress, 1);
}

TEST_F(AssetBundleTest, RefusesWhatIsNotWhole)
{
    const std::string bytes = AssetBundle::Write({{"a", "some content"}, {"b", "more"}});
    for (std::size_t length = 0; length < bytes.size(); ++length)
        EXPECT_EQ(ErrorsOf(bytes.substr(0, length)).size(), 3U) << length;
    for (std::size_t i = 0; i < bytes.size(); ++i)
    {
        std::string damaged = bytes;
        // Flips one random bit: the remainder is taken first, then the shift gives 1 to 128, so
        // the byte differs from before in any case.
        damaged[i] = char(damaged[i] ^ 1 << m_random() % 8);
        EXPECT_EQ(ErrorsOf(damaged).size(), 3U) << i;
    }

    const std::uint32_t crc = AssetBundle::FromMemory(bytes)->Crc();
    EXPECT_EQ(ErrorsOf(bytes, {.m_crc = crc, .m_largestSize = bytes.size()}).size(), 0U);
    EXPECT_EQ(ErrorsOf(bytes, {.m_crc = crc + 1}).size(), 3U);
    // The limit is inclusive: exactly m_largestSize bytes passed above, and a limit one byte lower
    // refuses the same bundle.
    EXPECT_EQ(ErrorsOf(bytes, {.m_largestSize = bytes.size() - 1}).size(), 3U);
    EXPECT_THROW(AssetBundle::Open(m_folder / "none"), AssetBundleError);
}

TEST_F(AssetBundleTest, SurvivesAListThatLies)
{
    const std::string bytes = AssetBundle::Write({{"a", "some content"}, {"b", "more"}});
    // The checksum lies in the four bytes before this, 16 to 19, and covers all from byte 20 to
    // the end.
    const std::size_t checkedFrom = 20;
    for (int round = 0; round < 2000; ++round)
    {
        std::string lying = bytes;
        lying[checkedFrom + m_random() % 40] = char(m_random());
        const auto crc = std::uint32_t(
            crc32(0, reinterpret_cast<const Bytef*>(&lying[checkedFrom]), uInt(lying.size() - checkedFrom)));
        // With its checksum renewed, the changed bundle isn't refused for that alone, and the code
        // behind the check has to cope with it.
        std::memcpy(&lying[checkedFrom - sizeof crc], &crc, sizeof crc);
        // Both a readable bundle and an AssetBundleError are right here. The test is about nothing
        // worse happening, such as a crash or another exception.
        try
        {
            const AssetBundle::Pointer bundle = AssetBundle::FromMemory(lying);
            bundle->Read("a");
            bundle->Read("b");
        }
        catch (const AssetBundleError&)
        {
        }
    }
}

TEST_F(AssetBundleTest, TheCacheKeepsOneVersion)
{
    const std::string bytes = AssetBundle::Write({{"a", "some content"}});
    const BundleCache cache(m_folder / "cache");
    const Hash128 first = Hash128::Parse("00000000000000010000000000000002");
    const Hash128 second = Hash128::Parse("ffffffffffffffffffffffffffffffff");

    const auto add = [](const BundleCache& to, std::string_view name, const Hash128& hash, std::string_view content)
    {
        // Held until Add has returned, as Add takes the bundle from this file's path.
        const auto file = to.NewDownload();
        std::ofstream(file->Path(), std::ios::binary) << content;
        return to.Add(name, hash, file->Path(), {});
    };
    EXPECT_EQ(add(cache, "menu", first, bytes)->Read("a"), "some content");
    EXPECT_EQ(cache.Open("menu", first, {})->Read("a"), "some content");
    // Without its first byte the bundle is refused, and a refused bundle must not count as cached.
    EXPECT_THROW(add(cache, "menu", second, bytes.substr(1)), AssetBundleError);
    EXPECT_FALSE(cache.IsCached("menu", second));
    add(cache, "menu", second, bytes);
    add(cache, "other", first, bytes);
    cache.RemoveOtherVersions("menu", second);
    EXPECT_FALSE(cache.IsCached("menu", first));
    EXPECT_TRUE(cache.IsCached("menu", second));
    EXPECT_TRUE(cache.IsCached("other", first));

    // A name that would lead out of the cache's folder still gives a usable bundle, but nothing is
    // kept under it. The same goes for a cache without a folder below: it can't keep, yet it
    // opens.
    EXPECT_EQ(add(cache, "../menu", first, bytes)->Read("a"), "some content");
    EXPECT_FALSE(cache.IsCached("../menu", first));
    cache.RemoveOtherVersions("../menu", first);
    EXPECT_EQ(add(BundleCache({}), "menu", first, bytes)->Read("a"), "some content");
    EXPECT_TRUE(std::filesystem::is_empty(m_folder / "cache" / "Downloads"));
}
