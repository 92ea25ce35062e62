#include "tests/services/phone/PhoneTest.h"

namespace Phones
{

namespace
{

using ConsentStatus = ConsentForm::ConsentStatus;

// An application that asks for consent, and writes down what it hears.
class Asking : public Running
{
public:
    Asking(Phone& phone, const char* country) : Running(phone), m_form(phone.m_consent)
    {
        Engine::Device::Current().m_country = country;
        m_form.Initialise([this](ConsentStatus status) { m_status = status; });
        EXPECT_FALSE(m_form.IsFormAvailable());
        Step(3);
        m_form.SetStatusListener([this](ConsentStatus status) { m_heard += std::to_string(int(status)) + " "; });
    }

    void Show()
    {
        m_form.Show([this] { m_heard += "closed"; });
        EXPECT_EQ(m_heard, "");
        Step(10);
    }

    ConsentForm& m_form;
    std::optional<ConsentStatus> m_status;
    std::string m_heard;
};

} // namespace

TEST_F(PhoneTest, ConsentIsKeptAsItWasGiven)
{
    for (const bool consents : {true, false})
    {
        Phone phone({.m_folder = m_folder / (consents ? "yes" : "no")});
        {
            Asking asking(phone, "DE");
            EXPECT_EQ(asking.m_status, ConsentStatus::Required);
            asking.Show();
            asking.Do(consents ? "press PhoneConsent" : "press PhoneNoConsent");
            EXPECT_EQ(asking.m_heard, "3 closed");
        }
        const Asking later(phone, "DE");
        EXPECT_EQ(later.m_status, ConsentStatus::Obtained);
        EXPECT_EQ(later.m_form.CanShowPersonalisedAds(), consents);
        EXPECT_EQ(later.m_form.HasVendorConsent(755), consents);
        EXPECT_EQ(later.m_form.HasAdditionalConsent(1301), consents);
        EXPECT_FALSE(later.m_form.HasAdditionalConsent(301));
        EXPECT_EQ(later.m_form.Read("IABTCF_gdprApplies"), "1");
    }
}

TEST_F(PhoneTest, PeopleMayObjectToTheSaleOfTheirData)
{
    Phone phone;
    phone.m_law = ConsentLaw::SaleOptOut;
    Asking asking(phone, "US");
    EXPECT_EQ(asking.m_status, ConsentStatus::NotRequired);
    asking.Show();
    asking.Do("press PhoneDoNotSell");
    EXPECT_EQ(asking.m_heard, "1 closed");
    EXPECT_EQ(asking.m_form.Read("IABGPP_GppSID"), "7");
    EXPECT_EQ(asking.m_form.Read("IABGPP_HDR_GppString"), "DBABL~BVQVAAAAAg");
}

TEST_F(PhoneTest, AFormWithoutAnAnswerChangesNothing)
{
    Phone phone;
    Asking asking(phone, "DE");
    asking.Show();
    asking.Do("key Escape");
    EXPECT_EQ(asking.m_heard, "closed");

    asking.m_heard.clear();
    phone.m_answers[Question::ConsentForm] = {Answers::Manner::Fails};
    asking.Show();
    EXPECT_EQ(asking.m_heard, "closed");

    asking.m_heard.clear();
    phone.m_answers[Question::ConsentForm] = {Answers::Manner::IsSilent};
    asking.Show();
    EXPECT_EQ(asking.m_heard, "");
    EXPECT_EQ(Asking(phone, "DE").m_status, ConsentStatus::Required);

    EXPECT_FALSE(Asking(phone, "US").m_form.IsFormAvailable());
    phone.m_answers[Question::ConsentStatus] = {Answers::Manner::Fails};
    const Asking failed(phone, "DE");
    EXPECT_EQ(failed.m_status, ConsentStatus::Unknown);
    EXPECT_FALSE(failed.m_form.HasInitialised());
}

} // namespace Phones
