/*
 * Checks how remote settings and their payload files are fetched, stored and kept when something
 * fails. The helpers build the JSON of a resource list piece by piece, and the canned transport
 * serves both the list and the files, each by its path. No user signs in, since none is needed
 * here. The first test restarts the service to show what comes from the store, the second follows
 * payloads through failed, moved and repeated downloads.
 */
#include "packages/orvane/services/RemoteConfigService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;
using PayloadState = RemoteConfigResource::PayloadState;

namespace
{

class RemoteConfigServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    RemoteConfigServiceTest() { Restart(); }

    void Restart()
    {
        Start({{"RemoteConfig", "1.0"}});
        m_service = &Service<RemoteConfigService>();
        m_server.TakeCalls();
    }
    static std::string Resource(const std::string& name, const std::string& rest)
    {
        return R"({"resource_name":")" + name + R"(","resource_version":"1")" + rest + "}";
    }
    static std::string Payload(const std::string& path, const std::string& hash)
    {
        // The text starts with a comma because Resource appends it directly after the version.
        return R"(,"payload":{"guid":"g","alias":"x","url":"https://files.example)" + path + R"(","hash":")" + hash +
               R"(","id":1,"version":1,"crc":0})";
    }
    void Answer(const std::vector<std::string>& resources)
    {
        std::string list;
        for (const std::string& resource : resources)
            list += (list.empty() ? "" : ",") + resource;
        m_server.Answer("/remote_app_config/v2/get", R"({"resources":[)" + list + "]}");
    }

    RemoteConfigService* m_service = nullptr;
};

} // namespace

TEST_F(RemoteConfigServiceTest, KeepsTheLastSettings)
{
    m_service->SetAppVersionNumber("1.2");
    // The bare 5 is not a resource and is skipped, so two are stored.
    Answer({Resource("a", R"(,"key_values":{"k":"v","n":5})"), Resource("b", ""), "5"});
    EXPECT_TRUE(Await(m_service->RequestLatestConfig(true)));
    EXPECT_TRUE(m_service->ConfigLoadedFromServer());
    // The value of n is a number, not text, so the fallback is returned.
    EXPECT_EQ(m_service->GetResource("a")->GetResourceValue("n", "none"), "none");

    Restart();
    EXPECT_EQ(m_service->Resources().size(), 2U);
    EXPECT_EQ(m_service->GetResource("a")->State(), RemoteConfigResource::ResourceState::LoadedOffline);
    // The version is the same and no values are sent, so the stored k stays. Resource b is missing
    // from the answer and is dropped.
    Answer({Resource("a", "")}); // Unchanged.
    EXPECT_TRUE(Await(m_service->RequestLatestConfig(false)));
    EXPECT_EQ(m_service->GetResource("a")->GetResourceValue("k"), "v");
    EXPECT_EQ(m_service->GetResource("b"), nullptr);
    // The version number set before the restart is not stored, so "0" goes out. The stored
    // resource versions tell the back-end what is already here.
    EXPECT_THAT(
        m_server.TakeCalls(), ElementsAre(R"(/remote_app_config/v2/get {"app_version_num":"0","platform":"android",)"
                                          R"("resource_versions":{"a":"1","b":"1"}})"));

    // A failed request clears the flag but leaves the resources as they were.
    m_server.Answer("/remote_app_config/v2/get", {"", 500, "", ""});
    EXPECT_FALSE(Await(m_service->RequestLatestConfig(false)));
    EXPECT_FALSE(m_service->ConfigLoadedFromServer());
    EXPECT_EQ(m_service->Resources().size(), 1U);
}

TEST_F(RemoteConfigServiceTest, OneMissingPayloadStopsNothing)
{
    const std::string bundle = Engine::AssetBundle::Write({{"file", "content"}});
    m_server.Answer("/good", {"", 200, "", bundle});
    m_server.Answer("/bad", {"", 404, "", ""});
    m_server.Answer("/old", {"", 404, "", ""});
    const std::string bad = Resource("bad", Payload("/bad", "1"));
    const std::string good = Resource("good", Payload("/good", "1"));
    Answer({bad, good, Resource("moves", Payload("/old", "1")), Resource("none", "")});
    // The result covers the payloads too: two of them fail, so it is false although the settings
    // themselves were loaded.
    EXPECT_FALSE(Await(m_service->RequestLatestConfig(true)));
    EXPECT_TRUE(m_service->ConfigLoadedFromServer());
    EXPECT_EQ(m_service->GetResource("bad")->PayloadLoadedState(), PayloadState::Error);
    EXPECT_EQ(m_service->GetResource("good")->Payload()->Read("file"), "content");
    EXPECT_EQ(m_service->GetResource("none")->PayloadLoadedState(), PayloadState::None);

    m_server.Answer("/new", {"", 200, "", bundle});
    // Version and hash of "moves" are as before and just the address differs, which is enough to
    // fetch it from the new place. The result is still false because "/bad" keeps answering 404.
    Answer({bad, good, Resource("moves", Payload("/new", "1"))});
    EXPECT_FALSE(Await(m_service->RequestLatestConfig(true)));
    EXPECT_EQ(m_service->GetResource("moves")->Payload()->Read("file"), "content");

    m_server.Answer("/bad", {"", 200, "", bundle});
    EXPECT_TRUE(Await(m_service->DownloadConfigPayloads()));

    // Two at once, each with its own outcome; the payload that is there already stays.
    m_server.TakeCalls();
    // Both answers wait in one queue for the path and are handed out in order, so the first
    // request gets the resource and the second the 500.
    Answer({good});
    const auto first = m_service->RequestLatestConfig(true);
    m_server.Answer("/remote_app_config/v2/get", {"", 500, "", ""});
    const auto second = m_service->RequestLatestConfig(true);
    EXPECT_TRUE(Await(first));
    EXPECT_FALSE(Await(second));
    // Two calls are the two requests for the list; a third would mean that the payload was
    // downloaded again.
    EXPECT_EQ(m_server.TakeCalls().size(), 2U);
}
