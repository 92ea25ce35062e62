#include "packages/orvane/manager/OrvaneManager.h"
#include "packages/orvane/users/UserService.h"
#include "tests/game/adverts/AdvertsTest.h"

namespace Game
{

namespace
{

using Phones::Answers;
using Phones::Question;
using Privacy::ConsentFlowResult;

constexpr const char* Check = "/consent/v1/check";
constexpr const char* NoneApplies = R"({"consent": null})";
constexpr const char* Malformed = R"({"consent": {"name": "Ads"}, "status": "done"})";
constexpr const char* MustOptIn = R"({"status": "needed", "consent": {"name": "Ads", "priority": 1, "consent_scheme":
    {"opt": {"scheme_id": "gdpr", "ads_interaction": "set_consent", "user_action_type": "opt_in"}}}})";
constexpr const char* CanOptOut = R"({"status": "needed", "consent": {"name": "Ads", "priority": 1, "consent_scheme":
    {"opt": {"scheme_id": "ccpa", "ads_interaction": "set_do_not_sell", "user_action_type": "opt_out"}}}})";
constexpr const char* HasRejected = R"({"status": "completed", "action": "rejected", "consent": {"name": "Ads",
    "priority": 1, "consent_scheme":
    {"opt": {"scheme_id": "ccpa", "ads_interaction": "set_do_not_sell", "user_action_type": "opt_out"}}}})";

constexpr auto Works = Answers::Manner::Works;
constexpr auto Fails = Answers::Manner::Fails;
constexpr auto IsSilent = Answers::Manner::IsSilent;

struct Case
{
    std::string m_name;
    const char* m_backEnd; // Null when it is silent.
    const char* m_country;
    Answers::Manner m_status;
    Answers::Manner m_form;
    const char* m_script;
    ConsentFlowResult m_answer;
    bool m_isAllowed;
};

class ConsentTable : public AdvertsTest, public testing::WithParamInterface<Case>
{
};

} // namespace

// What may be told of the player, by what the network was told in the end.
TEST_P(ConsentTable, UnknownMeansNo)
{
    const Case& row = GetParam();
    if (row.m_backEnd)
        m_backEnd.m_answers[Check] = row.m_backEnd;
    else
        m_backEnd.m_losesReply = [](std::string_view path) { return path == Check; };
    *m_country = row.m_country;
    m_phone.m_answers[Question::ConsentStatus].m_manner = row.m_status;
    m_phone.m_answers[Question::ConsentForm].m_manner = row.m_form;
    m_screens.m_consentAnswer = row.m_answer;
    Start(row.m_script);

    EXPECT_EQ(Known().m_consented, row.m_isAllowed);
    EXPECT_EQ(Known().m_metaData.at("do_not_sell"), row.m_isAllowed ? "false" : "true");
    EXPECT_EQ(Known().m_dataProcessingOptions.size(), row.m_isAllowed ? 0U : 1U);
    EXPECT_EQ(Known().m_advertisingId.empty(), !row.m_isAllowed);
    EXPECT_EQ(AdvertisingId() == "null", !row.m_isAllowed);
    EXPECT_EQ(m_screens.m_consentQuestions, row.m_answer == ConsentFlowResult::None ? 0 : 1);
}

INSTANTIATE_TEST_SUITE_P(
    , ConsentTable,
    testing::Values(
        // Where the phone has no form, the back-end decides.
        Case{"NobodyAsks", NoneApplies, "US", Works, Works, "", ConsentFlowResult::None, true},
        Case{"GameAsksYes", MustOptIn, "US", Works, Works, "", ConsentFlowResult::Accepted, true},
        Case{"GameAsksNo", MustOptIn, "US", Works, Works, "", ConsentFlowResult::Declined, false},
        Case{"MayObject", CanOptOut, "US", Works, Works, "", ConsentFlowResult::None, true},
        Case{"HasObjected", HasRejected, "US", Works, Works, "", ConsentFlowResult::None, false},
        Case{"BackEndIsSilent", nullptr, "US", Works, Works, "", ConsentFlowResult::None, false},
        Case{"BackEndIsMalformed", Malformed, "US", Works, Works, "", ConsentFlowResult::None, false},
        Case{"StatusFails", NoneApplies, "US", Fails, Works, "", ConsentFlowResult::None, false},
        Case{"StatusIsSilent", NoneApplies, "US", IsSilent, Works, "", ConsentFlowResult::None, false},
        // Where it has one, that does.
        Case{"FormYes", NoneApplies, "DE", Works, Works, "wait for PhoneConsent\npress PhoneConsent", {}, true},
        Case{"FormNo", NoneApplies, "DE", Works, Works, "wait for PhoneConsent\npress PhoneNoConsent", {}, false},
        Case{
            "FormYesInPlaceOfGame",
            MustOptIn,
            "DE",
            Works,
            Works,
            "wait for PhoneConsent\npress PhoneConsent",
            {},
            true},
        Case{"FormCloses", NoneApplies, "DE", Works, Works, "wait for PhoneConsent\nkey Escape", {}, false},
        Case{"FormFails", NoneApplies, "DE", Works, Fails, "", ConsentFlowResult::None, false},
        Case{"FormNeverComes", NoneApplies, "DE", Works, IsSilent, "", ConsentFlowResult::None, false},
        Case{"FormWithoutBackEnd", nullptr, "DE", Works, Works, "", ConsentFlowResult::None, false}),
    [](const auto& row) { return row.param.m_name; });

TEST_F(AdvertsTest, WithoutANetworkNothingIsAllowed)
{
    m_backEnd.m_answers[Check] = NoneApplies;
    Start();
    EXPECT_EQ(Known().m_consented, true);
    *m_isConnected = false;
    Step(0.2F);
    Await(DoInGame([this] { return Live().m_consent.Initialise(); }));
    EXPECT_EQ(Known().m_consented, false);
}

TEST_F(AdvertsTest, ConsentMayBeWithdrawn)
{
    *m_country = "DE";
    Start("wait for PhoneConsent\npress PhoneConsent");
    EXPECT_NE(Known().m_advertisingId, "");
    EXPECT_EQ(AdvertisingId(), Known().m_advertisingId);
    DoInGame([this] { Live().m_consent.OpenManageConsentLink(); });
    Do("wait for PhoneNoConsent\npress PhoneNoConsent");
    Step(1);
    EXPECT_EQ(Known().m_consented, false);
    EXPECT_EQ(AdvertisingId(), "null");
    DoInGame([this] { m_phone.m_adverts.LoadInterstitial(); });
    EXPECT_EQ(Known().m_advertisingId, "");
}

TEST_F(AdvertsTest, PlayersMayObjectToTheSaleOfTheirData)
{
    m_phone.m_law = Phones::ConsentLaw::SaleOptOut;
    Start();
    EXPECT_EQ(Known().m_consented, true);
    DoInGame([this] { Live().m_consent.OpenManageConsentLink(); });
    Do("wait for PhoneDoNotSell\npress PhoneDoNotSell");
    Step(1);
    EXPECT_EQ(Known().m_metaData.at("do_not_sell"), "true");
    EXPECT_EQ(AdvertisingId(), "null");
}

TEST_F(AdvertsTest, WhoHasBeenSignedOutIsNotAsked)
{
    m_backEnd.m_answers[Check] = MustOptIn;
    m_screens.m_consentAnswer = ConsentFlowResult::Accepted;
    Start();
    DoInGame([] { Orvane::OrvaneManager::Instance()->GetService<Orvane::UserService>()->Logout(); });
    DoInGame([this] { Live().m_consent.OpenManageConsentLink(); });
    Step(1);
    EXPECT_EQ(m_screens.m_consentQuestions, 1);
}

// Whoever takes longer than the start waits for them is heard all the same.
TEST_F(AdvertsTest, ALateAnswerCounts)
{
    *m_country = "DE";
    Start("wait for PhoneConsent\nwait 40");
    EXPECT_EQ(Known().m_consented, false);
    Do("press PhoneConsent");
    Step(1);
    EXPECT_EQ(Known().m_consented, true);
}

} // namespace Game
