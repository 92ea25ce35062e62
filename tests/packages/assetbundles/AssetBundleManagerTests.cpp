#include "engine/async/FrameLoop.h"
#include "engine/http/HttpTransport.h"
#include "engine/objects/Find.h"
#include "engine/scenes/Assets.h"
#include "packages/assetbundles/AssetBundleDownloadOperation.h"
#include "packages/assetbundles/AssetBundleUtils.h"
#include "tests/packages/assetbundles/BundleTest.h"
#include "tests/support/AnswerServer.h"

#include <random>

#include <gmock/gmock.h>

using namespace AssetBundles;
using namespace BundleTesting;
using Engine::MessageType;

namespace
{

class AssetBundleManagerTest : public BundleTest
{
protected:
    using BundleTest::BundleTest;

    // What the asset "Icon" of a bundle is after a request; the request stays.
    Engine::Sprite* LoadIcon(std::string_view bundle)
    {
        AssetBundleManager::Instance()->LoadAssetBundle(bundle);
        const auto load = AssetBundleManager::Instance()->LoadAssetAsync(bundle, "Icon");
        if (!load)
            return nullptr;
        Await(load->WaitForCompletion());
        return load->GetAsset<Engine::Sprite>();
    }

    std::vector<std::string> Loaded() const
    {
        std::vector<std::string> loaded;
        for (const AssetBundleInfo& info : AssetBundleManager::Instance()->m_finalisedAssetBundles)
            if (AssetBundleManager::Instance()->IsAssetBundleLoadingOrLoaded(info.m_assetBundleName))
                loaded.push_back(info.m_assetBundleName);
        return loaded;
    }
};

class ThreadedBundleTest : public AssetBundleManagerTest
{
protected:
    ThreadedBundleTest() : AssetBundleManagerTest(false) {}
};

// Answers when the test says so.
class HeldTransport : public Engine::IHttpTransport
{
public:
    Engine::Task<Engine::HttpReply> Send(Engine::HttpRequest request) override
    {
        m_requests.push_back(std::move(request));
        return m_replies.emplace_back().GetTask();
    }
    // The last one.
    void Answer(long statusCode, std::string_view bytes)
    {
        std::ofstream(m_requests.back().m_target, std::ios::binary) << bytes;
        m_replies.back().SetResult(Engine::HttpReply{.m_statusCode = statusCode});
    }

    std::vector<Engine::HttpRequest> m_requests;
    std::vector<Engine::Completion<Engine::HttpReply>> m_replies;
};

// Has a file of each address's last part.
class FolderTransport : public Engine::IHttpTransport
{
public:
    explicit FolderTransport(std::filesystem::path folder) : m_files(std::move(folder)) {}

    Engine::Task<Engine::HttpReply> Send(Engine::HttpRequest request) override
    {
        m_served.push_back(request.m_url.substr(request.m_url.rfind('/') + 1));
        co_await Engine::NextFrame();
        std::ofstream(request.m_target, std::ios::binary) << m_files.Read(m_served.back()).value();
        co_return Engine::HttpReply{.m_statusCode = 200};
    }

    std::vector<std::string> m_served;

private:
    Engine::FolderSource m_files;
};

class FolderPacks : public IAssetPacks
{
public:
    explicit FolderPacks(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    std::filesystem::path PathOf(const std::string& packName) const override
    {
        return m_onDevice ? m_folder / packName : "";
    }
    Engine::Task<bool> Download(std::string packName, SharedProgress) override
    {
        co_await Engine::NextFrame();
        m_onDevice = std::filesystem::exists(m_folder / packName);
        co_return m_onDevice;
    }

private:
    std::filesystem::path m_folder;
    bool m_onDevice = false;
};

} // namespace

TEST_F(AssetBundleManagerTest, LoadsScenesAndAssetsWithWhatTheyNeed)
{
    AssetBundleManager& manager = Start();
    EXPECT_EQ(manager.LoadAssetAsync("balls", "Ball"), nullptr);
    EXPECT_TRUE(m_console.Contains("Cannot load Ball from balls bundle! Bundle has not been loaded yet!"));

    manager.LoadAssetBundle("menus");
    const auto level = manager.LoadLevelAsync("menus", "Lobby", Engine::LoadMode::Additive);
    EXPECT_FLOAT_EQ(level->Progress(), 3 / 4.0F); // Three files are read, the scene isn't loaded.
    Await(level->WaitForCompletion());
    EXPECT_EQ(level->Progress(), 1);
    EXPECT_NE(Engine::SceneList::Current().Find("Bundles/menus/Lobby"), nullptr);
    const Ball& lobby = *Engine::FindObject<Ball>();
    EXPECT_EQ(lobby.m_next->m_icon->Name(), "red");

    const auto ball = manager.LoadAssetAsync("balls", "Ball");
    const auto sheet = manager.LoadAssetAsync("art", "Sheet", "Blue");
    const auto missing = manager.LoadAssetAsync("art", "Green");
    Await(ball->WaitForCompletion());
    Await(sheet->WaitForCompletion());
    Await(missing->WaitForCompletion());
    EXPECT_EQ(ball->GetAsset<Ball>(), lobby.m_next.Get());
    EXPECT_EQ(ball->GetAsset<Engine::GameObject>(), &lobby.m_next->GetGameObject());
    EXPECT_EQ(ball->GetAsset<Engine::Sprite>(), nullptr);
    EXPECT_EQ(sheet->GetAsset<Engine::Sprite>()->Name(), "blue");
    EXPECT_EQ(missing->GetAsset<Engine::Sprite>(), nullptr);

    manager.UnloadAssetBundle("menus");
    EXPECT_TRUE(Loaded().empty());
    EXPECT_FALSE(lobby.m_next);
    EXPECT_EQ(ball->GetAsset<Ball>(), nullptr);
    EXPECT_EQ(Engine::Assets::Current().Load("Bundles/art/Red"), nullptr);
}

TEST_F(AssetBundleManagerTest, HoldsExactlyWhatIsRequested)
{
    AssetBundleManager& manager = Start();
    const std::map<std::string, std::vector<std::string>> needs = {
        {"art", {"art"}}, {"balls", {"balls", "art"}}, {"menus", {"menus", "balls", "art"}}, {"whole", {"whole"}}};
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    std::vector<std::string> requests;
    const auto settleAndCompare = [&]
    {
        for (int frame = 0; frame < 20; ++frame)
            m_application.Step();
        std::set<std::string> expected;
        for (const std::string& request : requests)
            expected.insert(needs.at(request).begin(), needs.at(request).end());
        EXPECT_EQ(Loaded(), std::vector(expected.begin(), expected.end()));
    };
    for (int i = 0; i < 2000 && !HasFailure(); ++i)
    {
        if (const unsigned action = random() % 8; action < 3)
        {
            requests.push_back(std::next(needs.begin(), random() % 4)->first);
            manager.LoadAssetBundle(requests.back());
        }
        else if (action < 6 && !requests.empty())
        {
            std::swap(requests[random() % requests.size()], requests.back());
            manager.UnloadAssetBundle(requests.back());
            requests.pop_back();
        }
        else if (action == 6)
            m_application.Step();
        else
            settleAndCompare();
    }
    for (; !requests.empty(); requests.pop_back())
        manager.UnloadAssetBundle(requests.back());
    settleAndCompare();
    manager.UnloadAssetBundle("art");
    EXPECT_EQ(m_console.Count(MessageType::Error), 0U);
}

TEST_F(AssetBundleManagerTest, APrefetchHoldsNothing)
{
    AssetBundleManager& manager = Start();
    manager.LoadAssetBundle("balls", true);
    EXPECT_EQ(Loaded(), (std::vector<std::string>{"art", "balls"}));
    for (int frame = 0; frame < 5; ++frame)
        m_application.Step();
    EXPECT_TRUE(Loaded().empty());

    manager.LoadAssetBundle("art", true);
    EXPECT_EQ(LoadIcon("art"), nullptr);
    EXPECT_TRUE(manager.IsAssetBundleDownloadedAndLoaded("art"));
    manager.UnloadAssetBundle("art");
    EXPECT_TRUE(Loaded().empty());
}

TEST_F(AssetBundleManagerTest, AFailureEndsEveryLoadUntilARetrySucceeds)
{
    AssetBundleManager& manager = Start();
    for (const std::string bundle : {"whole", "pack-a.b"})
    {
        const std::filesystem::path file = FileOf(bundle);
        std::filesystem::copy_file(file, m_folder / "good");
        const std::vector<std::function<void()>> damages = {
            [&] { std::filesystem::remove(file); },
            [&] { std::filesystem::resize_file(file, std::filesystem::file_size(file) - 1); },
            [&] { std::fstream(file, std::ios::in | std::ios::out).seekp(40).put('!'); }};
        for (const auto& damage : damages)
        {
            damage();
            m_console.Clear();
            EXPECT_EQ(LoadIcon(bundle), nullptr);
            EXPECT_TRUE(m_console.Contains("Failed downloading bundle " + bundle + " from " + file.string()));
            EXPECT_FALSE(manager.IsAssetBundleLoadingOrLoaded(bundle));

            std::filesystem::copy_file(m_folder / "good", file, std::filesystem::copy_options::overwrite_existing);
            EXPECT_NE(LoadIcon(bundle), nullptr);
            manager.UnloadAssetBundle(bundle);
            EXPECT_TRUE(manager.IsAssetBundleLoadingOrLoaded(bundle));
            manager.UnloadAssetBundle(bundle);
            EXPECT_FALSE(manager.IsAssetBundleLoadingOrLoaded(bundle));
        }
        std::filesystem::remove(m_folder / "good");
    }

    manager.m_largestInMemoryAssetBundle = 10;
    EXPECT_EQ(LoadIcon("whole"), nullptr);
    EXPECT_EQ(LoadIcon("excluded"), nullptr);
    EXPECT_TRUE(m_console.Contains("Cannot load excluded asset bundle in this build!: excluded"));
}

TEST_F(AssetBundleManagerTest, AFailedDependencyFailsTheBundle)
{
    std::filesystem::remove(FileOf("art"));
    AssetBundleManager& manager = Start();
    manager.LoadAssetBundle("balls");
    const auto load = manager.LoadAssetAsync("balls", "Ball");
    Await(load->WaitForCompletion());
    EXPECT_EQ(load->GetAsset<Ball>(), nullptr);
    EXPECT_TRUE(m_console.Contains("Failed downloading bundle art"));
}

TEST_F(AssetBundleManagerTest, ABundleThatIsReleasedTooSoonEndsTheLoad)
{
    AssetBundleManager& manager = Start();
    manager.LoadAssetBundle("balls");
    const auto load = manager.LoadAssetAsync("balls", "Ball");
    manager.UnloadAssetBundle("balls");
    Await(load->WaitForCompletion());
    EXPECT_EQ(load->GetAsset<Ball>(), nullptr);
    EXPECT_TRUE(m_console.Contains("Asset bundle (balls) was released before it was used!"));

    manager.LoadAssetBundle("art");
    while (!manager.IsAssetBundleDownloadedAndLoaded("art"))
        m_application.Step();
    const auto late = manager.LoadAssetAsync("art", "Red");
    manager.UnloadAssetBundle("art");
    Await(late->WaitForCompletion());
    EXPECT_EQ(late->GetAsset<Engine::Sprite>(), nullptr);
}

TEST_F(AssetBundleManagerTest, StartsOnlyWithWholeFiles)
{
    for (const std::string_view file :
         {AssetBundleManager::ASSET_BUNDLE_MANAGER_BUNDLE_NAME, std::string_view("linux")})
    {
        std::filesystem::rename(FileOf(file), m_folder / "away");
        EXPECT_FALSE(Await(AssetBundleManager::Initialise()));
        EXPECT_EQ(AssetBundleManager::Instance(), nullptr);
        EXPECT_EQ(m_console.Count(MessageType::Error), 1U);
        m_console.Clear();
        std::filesystem::rename(m_folder / "away", FileOf(file));
    }
    std::ofstream(FileOf(AssetBundleManager::ASSET_BUNDLE_MANAGER_DEFINITION_NAME)) << "{";
    EXPECT_TRUE(Await(AssetBundleManager::Initialise()));
    EXPECT_TRUE(m_console.Contains("Failed to load AssetBundleManager definition from :"));
    EXPECT_TRUE(AssetBundleManager::Initialise().Result());
}

TEST_F(AssetBundleManagerTest, DownloadsWhatIsRemote)
{
    Engine::Device::Current().m_persistentFolder = m_folder / "persistent";
    const auto transport = std::make_shared<HeldTransport>();
    Engine::IHttpTransport::SetCurrent(transport);
    AssetBundleManager& manager = Start("https://bundles/{0}/{1}/{2}/{3}");
    const std::string bytes = *Engine::FolderSource(m_folder / "AssetBundles").Read("remote");
    const std::uint32_t crc = Engine::AssetBundle::FromMemory(bytes)->Crc();

    const auto download = [&](long statusCode, std::string_view content)
    {
        manager.LoadAssetBundle("remote");
        const auto load = manager.LoadAssetAsync("remote", "Icon");
        for (const std::size_t count = transport->m_replies.size(); transport->m_replies.size() == count;)
            m_application.Step();
        transport->Answer(statusCode, content);
        Await(load->WaitForCompletion());
        const bool isLoaded = load->GetAsset<Engine::Sprite>();
        manager.UnloadAssetBundle("remote");
        return isLoaded;
    };
    EXPECT_FALSE(download(404, ""));
    EXPECT_TRUE(m_console.Contains("HTTP 404"));
    EXPECT_FALSE(download(200, bytes.substr(1)));
    EXPECT_FALSE(download(200, *Engine::FolderSource(m_folder / "AssetBundles").Read("art")));
    EXPECT_FALSE(manager.IsAssetBundleCached("remote"));
    EXPECT_TRUE(download(200, bytes));
    EXPECT_TRUE(transport->m_requests[0].m_url.starts_with("https://bundles/linux/"));
    EXPECT_TRUE(transport->m_requests[0].m_url.ends_with("/remote/" + std::to_string(crc)));

    EXPECT_TRUE(manager.IsAssetBundleCached("remote"));
    EXPECT_NE(LoadIcon("remote"), nullptr);
    EXPECT_NE(LoadIcon("updated"), nullptr);
    EXPECT_EQ(transport->m_requests.size(), 4U);
}

TEST_F(AssetBundleManagerTest, GoesOnWhereTheServerBrokeOff)
{
    const std::string bytes = *Engine::FolderSource(m_folder / "AssetBundles").Read("remote");
    // The part of the bundle with the header of everything from there on.
    const auto part = [&](std::size_t from, std::size_t to)
    {
        return (from == 0 ? "HTTP/1.1 200 OK" : "HTTP/1.1 206 Partial Content") +
               ("\r\nETag: \"v1\"\r\nContent-Length: " + std::to_string(bytes.size() - from)) + "\r\n\r\n" +
               bytes.substr(from, to - from);
    };
    Tests::AnswerServer server({part(0, 30), part(30, 50), part(50, bytes.size())});
    Start(server.Url() + "/{2}");
    EXPECT_NE(LoadIcon("remote"), nullptr);
    EXPECT_THAT(server.Requests()[0], testing::Not(testing::HasSubstr("Range")));
    EXPECT_THAT(server.Requests()[1], testing::HasSubstr("Range: bytes=30-\r\nIf-Range: \"v1\"\r\n"));
    EXPECT_THAT(server.Requests()[2], testing::HasSubstr("Range: bytes=50-\r\nIf-Range: \"v1\"\r\n"));
}

TEST_F(AssetBundleManagerTest, TakesOnlyTheVersionThatItAskedFor)
{
    // The first reply breaks off, and belongs to another version than the next.
    const std::string bytes = *Engine::FolderSource(m_folder / "AssetBundles").Read("remote");
    const std::string head = "HTTP/1.1 200 OK\r\nETag: \"v1\"\r\nContent-Length: " + std::to_string(bytes.size());
    Tests::AnswerServer server({head + "\r\n\r\nanother", head + "\r\n\r\n" + bytes});
    Start(server.Url() + "/{2}");
    EXPECT_NE(LoadIcon("remote"), nullptr);

    // A whole bundle with a good checksum, but not the one with this hash.
    const std::string other = *Engine::FolderSource(m_folder / "AssetBundles").Read("art");
    Tests::AnswerServer forger({"HTTP/1.1 200 OK\r\n\r\n" + other});
    const auto fetch = AssetBundleDownloadOperation::Create(
        "remote", AssetBundleUtils::GetHash(FileOf("remote")), {.m_url = forger.Url(), .m_isLocal = false});
    Await(fetch->BeginAsync());
    EXPECT_EQ(fetch->AssetBundle(), nullptr);
    EXPECT_EQ(fetch->Error(), "The asset bundle is another one than expected");
}

TEST_F(AssetBundleManagerTest, AServerMayHaveNewerVersions)
{
    // There the bundle "updated" differs, and nothing else that both may have.
    const std::filesystem::path server = m_folder / "server";
    std::filesystem::create_directory(server);
    std::filesystem::copy(
        "tests/packages/assetbundles/Bundles", server / "source", std::filesystem::copy_options::recursive);
    std::ofstream(server / "source/updated/Icon.json") << R"({"asset": {"type": "Engine::Sprite", "name": "new"}})";
    Tools::PackBundles(server / "source", server);
    const auto transport = std::make_shared<FolderTransport>(server / "AssetBundles");
    Engine::IHttpTransport::SetCurrent(transport);

    const std::string manager = *Engine::FolderSource(server / "AssetBundles").Read("assetbundlemanager");
    const ManagerDefinition definition = {
        "https://bundles/assetbundlemanager", Engine::AssetBundle::FromMemory(manager)->Crc(), {}};
    EXPECT_TRUE(Await(AssetBundleManager::Initialise(definition, "https://bundles/{1}/{2}")));
    EXPECT_EQ(LoadIcon("updated")->Name(), "new");
    EXPECT_NE(LoadIcon("whole"), nullptr);
    EXPECT_EQ(transport->m_served, (std::vector<std::string>{"assetbundlemanager", "linux", "updated"}));
}

TEST_F(AssetBundleManagerTest, FetchesAssetPacksWhereThePlatformHasThem)
{
    BundleServices::Current().m_assetPacks = std::make_shared<FolderPacks>(m_folder);
    AssetBundleManager& manager = Start();
    EXPECT_EQ(LoadIcon("pack-a.b"), nullptr);
    EXPECT_TRUE(m_console.Contains("from AAB: AssetPack Download Failed"));
    manager.UnloadAssetBundle("pack-a.b");

    std::filesystem::create_directory(m_folder / "pack_a_b");
    std::filesystem::rename(FileOf("pack-a.b"), m_folder / "pack_a_b/pack-a.b");
    EXPECT_NE(LoadIcon("pack-a.b"), nullptr);
}

TEST_F(AssetBundleManagerTest, AFewFetchesRunAtATime)
{
    const auto transport = std::make_shared<HeldTransport>();
    Engine::IHttpTransport::SetCurrent(transport);
    Start();
    std::vector<std::shared_ptr<AssetBundleDownloadOperation>> operations;
    const auto start = [&](const BundleSource& source)
    {
        operations.push_back(AssetBundleDownloadOperation::Create("whole", {}, source));
        operations.back()->BeginAsync().Forget();
    };
    const auto run = [&]
    {
        for (int frame = 0; frame < 10; ++frame)
            m_application.Step();
    };
    for (int i = 0; i < 5; ++i)
        start({.m_url = "https://file", .m_isLocal = false});
    start({.m_url = FileOf("whole"), .m_loadInMemory = true});
    run();
    EXPECT_EQ(transport->m_replies.size(), 3U);
    for (std::size_t i = 0; i < 5; ++i)
    {
        EXPECT_EQ(operations.back()->Progress(), 0);
        transport->m_replies[i].SetResult(Engine::HttpReply{.m_error = "gone"});
        run();
        EXPECT_EQ(transport->m_replies.size(), std::min<std::size_t>(5, i + 4));
    }
    EXPECT_NE(operations.back()->AssetBundle(), nullptr);
}

TEST_F(ThreadedBundleTest, WorksWithWorkers)
{
    AssetBundleManager& manager = Start();
    for (int round = 0; round < 20; ++round)
    {
        for (const char* bundle : {"menus", "whole", "pack-a.b"})
            manager.LoadAssetBundle(bundle);
        const auto level = manager.LoadLevelAsync("menus", "Lobby", Engine::LoadMode::Single);
        const auto icon = manager.LoadAssetAsync("whole", "Icon");
        Await(level->WaitForCompletion());
        Await(icon->WaitForCompletion());
        EXPECT_EQ(Engine::FindObject<Ball>()->m_next->m_icon->Name(), "red");
        EXPECT_NE(icon->GetAsset<Engine::Sprite>(), nullptr);
        for (const char* bundle : {"menus", "whole", "pack-a.b"})
            manager.UnloadAssetBundle(bundle);
    }
    manager.LoadAssetBundle("menus");
}
