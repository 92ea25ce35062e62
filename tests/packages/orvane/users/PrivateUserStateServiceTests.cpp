#include "packages/core/keyvaluesave/DefaultSave.h"
#include "packages/orvane/users/PrivateUserStateService.h"
#include "tests/packages/orvane/support/OrvaneTest.h"

#include <gmock/gmock.h>

using namespace Orvane;
using Engine::JsonDictionary;
using testing::ElementsAre;
using SyncState = PrivateUserStateService::SyncState;
using ResolveChoice = PrivateUserStateService::ResolveChoice;

namespace
{

class PrivateUserStateServiceTest : public OrvaneTesting::OrvaneTest
{
protected:
    PrivateUserStateServiceTest() { Restart(); }

    // As after a new start of the application, which keeps its save.
    void Restart()
    {
        Start({{"PrivateUserState", "1.0"}});
        SignIn();
        m_state = &Service<PrivateUserStateService>();
        m_state->InitialiseLocalData();
        m_server.TakeCalls();
    }
    SyncState Synchronise(bool force = false)
    {
        const auto result = Await(m_state->Synchronise(force));
        EXPECT_EQ(result.m_success, result.m_syncState == SyncState::UpToDate);
        return result.m_syncState;
    }

    PrivateUserStateService* m_state = nullptr;
};

} // namespace

TEST_F(PrivateUserStateServiceTest, SendsChangesAndGetsThemElsewhere)
{
    m_server.Answer("/user/state/load", R"({"state":{"version":"v1","data":{"coins":5}}})");
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 5}}));

    m_state->SetUserStateData("coins", 7);
    m_server.Answer("/user/state/update", {"", 500, "", ""});
    EXPECT_EQ(Synchronise(), SyncState::LocalOnly);

    Restart();
    m_server.Answer("/user/state/update", R"({"state":{"version":"v2"}})");
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    EXPECT_THAT(
        m_server.TakeCalls(), ElementsAre(R"(/user/state/update {"state":{"version":"v1","data":{"coins":7}}})"));
    EXPECT_EQ(m_state->LocalDataKey(), "v2");
    EXPECT_TRUE(Core::DefaultSave::Instance().GetBool("orvn:us:synced", false));
}

TEST_F(PrivateUserStateServiceTest, ConfirmsWhatWasSentAndNoMore)
{
    m_state->SetUserStateData("coins", 1);
    m_server.Answer("/user/state/update", R"({"state":{"version":"v1"}})");
    const auto running = m_state->Synchronise(false);
    m_state->SetUserStateData("coins", 2);
    EXPECT_TRUE(Await(running).m_success);
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    EXPECT_THAT(
        m_server.TakeCalls(), ElementsAre(
                                  R"(/user/state/update {"state":{"version":"","data":{"coins":1}}})",
                                  R"(/user/state/update {"state":{"version":"v1","data":{"coins":2}}})"));
}

TEST_F(PrivateUserStateServiceTest, KeepsBothCopiesUntilOneIsChosen)
{
    for (const ResolveChoice choice : {ResolveChoice::Client, ResolveChoice::Server})
    {
        m_state->SetUserStateData("coins", 1);
        m_server.Answer("/user/state/update", R"({"conflict":{"version":"v9","data":{"coins":9}}})");
        EXPECT_EQ(Synchronise(), SyncState::ConflictedServer);
        EXPECT_EQ(m_state->ServerData(), (JsonDictionary{{"coins", 9}}));
        EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 1}}));

        m_server.TakeCalls();
        m_server.Answer("/user/state/resolve", R"({"state":{"version":"v10"}})");
        EXPECT_TRUE(Await(m_state->Resolve(choice)).m_success);
        EXPECT_FALSE(m_state->ServerData());
        const bool isClient = choice == ResolveChoice::Client;
        EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", isClient ? 1 : 9}}));
        EXPECT_EQ(m_state->LocalDataKey(), isClient ? "v10" : "v9");
        EXPECT_EQ(
            m_server.TakeCalls(),
            isClient ? std::vector<std::string>{R"(/user/state/resolve {"state":{"version":"v9","data":{"coins":1}}})"}
                     : std::vector<std::string>());
    }
    EXPECT_FALSE(Await(m_state->Resolve(ResolveChoice::Server)).m_success) << "there is nothing to resolve";
    EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 9}}));
}

TEST_F(PrivateUserStateServiceTest, DropsChangesOnlyForAnAnswer)
{
    m_state->SetUserStateData("coins", 1);
    m_server.Answer("/user/state/load", {"", 503, "", ""});
    EXPECT_EQ(Synchronise(true), SyncState::LocalOnly);
    EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 1}}));

    m_server.Answer("/user/state/load", R"({"state":{"version":"v1","data":{"coins":5}}})");
    EXPECT_EQ(Synchronise(true), SyncState::UpToDate);
    EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 5}}));

    const auto running = m_state->Synchronise(true);
    m_state->SetUserStateData("coins", 6);
    m_server.Answer("/user/state/load", R"({"state":{"version":"v2","data":{"coins":7}}})");
    EXPECT_EQ(Await(running).m_syncState, SyncState::ConflictedLocal) << "nobody asked to drop this change";
}

TEST_F(PrivateUserStateServiceTest, SendsNoChangesThatItTakesForTheServers)
{
    m_state->SetUserStateData("coins", 1);
    EXPECT_FALSE(m_state->AllDataRevisionsSynced());
    m_state->ResetDataRevisions();
    EXPECT_TRUE(m_state->AllDataRevisionsSynced());
    m_server.Answer("/user/state/load", R"({"state":{"version":"v1","data":{"coins":5}}})");
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    EXPECT_EQ(m_state->LocalData(), (JsonDictionary{{"coins", 5}}));

    m_state->SetUserStateData("coins", 6);
    const auto running = m_state->Synchronise(false);
    m_state->ResetDataRevisions();
    m_state->SetUserStateData("coins", 7);
    m_state->SetUserStateData("coins", 8);
    m_server.Answer("/user/state/update", R"({"state":{"version":"v2"}})");
    EXPECT_TRUE(Await(running).m_success);
    EXPECT_FALSE(m_state->AllDataRevisionsSynced()) << "it has sent neither of the last two";
}

TEST_F(PrivateUserStateServiceTest, KeepsWhatIsDeletedWhileItReads)
{
    m_server.Answer("/user/state/load", R"({"state":{"version":"v1","data":{"coins":5}}})");
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    const auto running = m_state->Synchronise(false);
    m_state->DeleteUserStateData("coins");
    m_server.Answer("/user/state/load", R"({"state":{"version":"v1","data":{"coins":5}}})");
    EXPECT_TRUE(Await(running).m_success);
    EXPECT_TRUE(m_state->LocalData().Empty());
    m_server.Answer("/user/state/update", R"({"state":{"version":"v2"}})");
    EXPECT_EQ(Synchronise(), SyncState::UpToDate);
    EXPECT_EQ(m_server.TakeCalls().back(), R"(/user/state/update {"state":{"version":"v1","data":{}}})");
}

TEST_F(PrivateUserStateServiceTest, DoesNothingBeforeItHasItsCopy)
{
    Start({{"PrivateUserState", "1.0"}});
    SignIn();
    m_server.TakeCalls();
    m_state = &Service<PrivateUserStateService>();
    m_state->SetUserStateData("coins", 1);
    EXPECT_EQ(m_state->GetUserStateData("coins"), nullptr);
    EXPECT_EQ(Synchronise(), SyncState::LocalOnly);
    EXPECT_THAT(m_server.TakeCalls(), testing::IsEmpty());
}
