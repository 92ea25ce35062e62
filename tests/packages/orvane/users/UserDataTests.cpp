#include "packages/orvane/users/AuthService.h"
#include "packages/orvane/users/BlobService.h"
#include "packages/orvane/users/CloudSaveService.h"
#include "packages/orvane/users/PublicUserStateService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;
using testing::IsEmpty;

namespace
{

constexpr const char* LOGIN =
    R"({"login":{"user":{"id":1042,"name":"ana","alias":"Ana","services":[]},"session_id":"s2",
                 "first_seen":"2024-01-31T12:00:00Z","session_count":3}})";

class UserDataTest : public OrvaneTesting::OrvaneTest
{
protected:
    void StartSignedIn(std::vector<ServiceVersion> services)
    {
        Start(std::move(services));
        SignIn();
        m_server.TakeCalls();
    }
};

class CloudStore : public CloudSaveService
{
public:
    using CloudSaveService::OnCloudDataConflicted;

    std::string m_written;

protected:
    void WriteToCloud(const std::string& jsonData) override { m_written = jsonData; }
};

} // namespace

TEST_F(UserDataTest, PublishesAndReadsTexts)
{
    StartSignedIn({{"PublicUserState", "1.0"}, {"PublicUserStorage", "1.0"}});
    auto& states = Service<PublicUserStateService>();
    m_server.Answer(
        "/public/user/state/get", R"({"states":[{"id":2,"state":"a"},{"id":"3","state":"b"},{"id":4,"state":5},7]})");
    EXPECT_EQ(Await(states.FetchStates({2, 3, 4})).m_states.size(), 1U);
    EXPECT_EQ(states.GetState(2)->m_state, "a");
    EXPECT_EQ(states.GetState(3), nullptr);

    EXPECT_TRUE(Await(states.SetCurrentUserState("mine")));
    EXPECT_EQ(states.GetCurrentUserState()->m_state, "mine");
    EXPECT_EQ(Service<PublicUserStorageService>().GetCurrentUserState(), nullptr);
    Await(Service<PublicUserStorageService>().FetchCurrentUserState());
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(
            R"(/public/user/state/get {"users":[2,3,4]})", R"(/public/user/state/update {"state":"mine"})",
            R"(/public_user_storage/v1/public/storage/get {"users":[42]})"));
}

TEST_F(UserDataTest, FindsThePlaceOfBlobs)
{
    StartSignedIn({{"Blob", "1.0"}, {"AWSServices", "1.0"}});
    m_server.Answer("/aws/login", R"({"aws_creds":{"IdentityId":"i","Token":"t"},"aws_role_arn":"r"})");
    const auto credentials = Await(Service<AWSServicesService>().LoginToCognito());
    ASSERT_TRUE(credentials);

    auto& blobs = Service<BlobService>();
    m_server.Answer("/blob/get_new", R"({"path":"p/1","id":1})");
    EXPECT_EQ(Await(blobs.GetNewBlob("save", *credentials))->m_path, "p/1");
    m_server.Answer("/blob/get", R"({"blobs":[{"id":2},{"path":"p/3","id":3}]})");
    EXPECT_EQ(Await(blobs.GetBlobs(""))->size(), 1U);
    EXPECT_TRUE(Await(blobs.DeleteBlobs("save", BlobService::Ids{1}, BlobService::Ids{3})));
    EXPECT_THAT(
        m_server.TakeCalls(), ElementsAre(
                                  "/aws/login {}", R"(/blob/get_new {"type":"save","aws_identity":"i"})",
                                  "/blob/get {}", R"(/blob/delete {"type":"save","ids":[1],"excluded_ids":[3]})"));

    Service<UserService>().Logout();
    EXPECT_FALSE(Await(blobs.GetBlobs("save")));
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());
}

TEST_F(UserDataTest, SignsInByOtherIdentities)
{
    StartSignedIn({{"Auth", "1.0"}});
    auto& auth = Service<AuthService>();
    m_server.Answer("/user/v1/login", LOGIN);
    const auto login = Await(auth.Login(AuthIdentity::FromNetflix("g", "n"), "android"));
    ASSERT_TRUE(login);
    EXPECT_EQ(login->m_sessionCount, 3);
    EXPECT_FALSE(login->m_lastSeen);
    EXPECT_EQ(Service<UserService>().CurrentUser()->m_sessionId, "s2");

    m_server.Answer("/user/v1/attach", R"({"bind":{"service_type":"facebook","service_id":"f","session_id":"s3"}})");
    EXPECT_FALSE(Await(auth.Attach(AuthIdentity::FromToken("facebook", "f"))));
    m_server.Answer("/user/v1/device/find", R"({"users":[{"id":1,"name":"n","alias":"a"},{"id":2}]})");
    EXPECT_FALSE(Await(auth.FindUsers("odin1_id", "u")));
    EXPECT_THAT(
        m_server.TakeCalls(),
        ElementsAre(
            R"(/user/v1/login {"type":"netflix","payload":{"gamerProfileId":"g","netflixAccessToken":"n"},)"
            R"("platform":"android"})",
            R"(/user/v1/attach {"type":"facebook","payload":{"token":"f"}})",
            R"(/user/v1/device/find {"device":{"id":"u","type":"odin1_id"}})"));
}

TEST_F(UserDataTest, SendsNoIncompleteIdentity)
{
    StartSignedIn({{"Auth", "1.0"}});
    auto& auth = Service<AuthService>();
    const std::pair<AuthIdentity, const char*> cases[] = {
        {AuthIdentity::FromToken("guid", ""), "Authentication token is not given."},
        {AuthIdentity::FromToken("google", "t"), "Authentication type must be guid or facebook."},
        {AuthIdentity::FromAppleGameCentre({"k", "b", "p", 0, "s", "s"}), "Timestamp is wrong."},
        {AuthIdentity::FromNetflix("g", ""), "netflixAccessToken must be set!"},
        {AuthIdentity::FromToken("guid", "t"), "Platform is not given."}};
    for (const auto& [identity, fault] : cases)
    {
        EXPECT_FALSE(Await(auth.Login(identity, "")));
        EXPECT_TRUE(m_console.Contains(fault)) << fault;
    }
    EXPECT_THAT(m_server.TakeCalls(), IsEmpty());
}

TEST_F(UserDataTest, MirrorsTheDocumentInACloudStore)
{
    StartSignedIn({{"PrivateUserState", "1.0"}});
    const auto store = std::make_shared<CloudStore>();
    m_manager.AddService(store);
    store->m_version = 3;
    Service<PrivateUserStateService>().InitialiseLocalData();
    Service<PrivateUserStateService>().SetUserStateData("coins", 1);
    static_cast<CloudSaveService&>(*store).WriteToCloud();
    EXPECT_EQ(store->m_written, R"({"key":"","version":3,"data":{"coins":1},"auth":[]})");

    int conflicts = 0;
    store->OnConflict.Add([&](const CloudSaveService::Profile& profile) { conflicts += profile.m_version; });
    for (const char* document :
         {"no JSON", R"({"key":"k","version":7})", R"({"key":"k","version":4294967297,"data":{}})"})
        store->OnCloudDataConflicted("__PROFILE", document);
    store->OnCloudDataConflicted("OTHER", R"({"key":"k","version":1,"data":{}})");
    EXPECT_EQ(conflicts, 1);
    store->ResolveWithCloud();
    EXPECT_EQ(store->m_written, R"({"key":"k","version":3,"data":{},"auth":[]})");
    EXPECT_FALSE(store->ConflictedProfile());
}
