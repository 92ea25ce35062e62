#include "services/phone/consent/ConsentForm.h"

#include "engine/device/Device.h"
#include "services/phone/Phone.h"
#include "services/phone/sheet/Sheet.h"

namespace Phones
{

namespace
{

constexpr const char* ConsentApplies = "IABTCF_gdprApplies";
constexpr const char* Purposes = "IABTCF_PurposeConsents";
constexpr const char* Vendors = "IABTCF_VendorConsents";
constexpr const char* MoreVendors = "IABTCF_AddtlConsent";
constexpr const char* OptOutSection = "IABGPP_GppSID";
constexpr const char* OptOut = "IABGPP_HDR_GppString";

constexpr std::size_t PurposeCount = 10;
constexpr std::size_t VendorCount = 900;
constexpr std::string_view AllMoreVendors = "1~89.1301.1423.2577.2878.2898.3100.3234";

// The second half begins with the version and the notices given; its fourth character says what the person has opted
// out of.
constexpr std::string_view MayBeSold = "DBABL~BVQqAAAAAg";
constexpr std::string_view NotToBeSold = "DBABL~BVQVAAAAAg";

struct Choice
{
    Sheet::Button m_button;
    Engine::JsonDictionary m_texts;
};

struct AskedQuestion
{
    std::string m_text;
    std::vector<Choice> m_choices;
};

AskedQuestion QuestionOf(ConsentLaw law)
{
    if (law == ConsentLaw::SaleOptOut)
        return {
            "This application may sell what it knows about you to advertisers, unless you object.",
            {{{"PhoneMaySell", "Allow"}, {{OptOutSection, "7"}, {OptOut, std::string(MayBeSold)}}},
             {{"PhoneDoNotSell", "Do not sell my data"}, {{OptOutSection, "7"}, {OptOut, std::string(NotToBeSold)}}}}};
    return {
        "This application and its partners would like to store data on your phone, and to use it for advertising that "
        "is made for you.",
        {{{"PhoneConsent", "Consent"},
          {{Purposes, std::string(PurposeCount, '1')},
           {Vendors, std::string(VendorCount, '1')},
           {MoreVendors, std::string(AllMoreVendors)}}},
         {{"PhoneNoConsent", "Do not consent"},
          {{Purposes, std::string(PurposeCount, '0')},
           {Vendors, std::string(VendorCount, '0')},
           {MoreVendors, "1~"}}}}};
}

} // namespace

ConsentLaw LawIn(std::string_view country)
{
    constexpr std::string_view AsksForConsent =
        "AT BE BG CH CY CZ DE DK EE ES FI FR GB GR HR HU IE IS IT LI LT LU LV MT NL NO PL PT RO SE SI SK";
    return AsksForConsent.find(country) == AsksForConsent.npos ? ConsentLaw::None : ConsentLaw::Consent;
}

ConsentLaw ConsentForm::CurrentLaw() const
{
    return m_phone.m_law.value_or(LawIn(Engine::Device::Current().m_country));
}

// ---- Asking --------------------------------------------------------------------------------------------------------

void ConsentForm::Initialise(std::function<void(ConsentStatus)> onComplete)
{
    m_hasInitialised = false;
    m_phone.m_answers.Give(
        Question::ConsentStatus,
        [this, onComplete = std::move(onComplete)](bool works)
        {
            m_hasInitialised = works;
            if (works)
                m_phone.m_preferences.Write({{ConsentApplies, CurrentLaw() == ConsentLaw::Consent ? "1" : "0"}});
            onComplete(works ? FindStatus() : ConsentStatus::Unknown);
        });
}

ConsentForm::ConsentStatus ConsentForm::FindStatus() const
{
    if (CurrentLaw() != ConsentLaw::Consent)
        return ConsentStatus::NotRequired;
    return Read(Purposes).empty() ? ConsentStatus::Required : ConsentStatus::Obtained;
}

bool ConsentForm::IsFormAvailable() const
{
    return m_hasInitialised && CurrentLaw() != ConsentLaw::None;
}

void ConsentForm::Show(std::function<void()> onClosed)
{
    m_phone.m_answers.Give(
        Question::ConsentForm,
        [this, onClosed = std::move(onClosed)](bool works)
        {
            if (works && IsFormAvailable())
                Ask(*this, onClosed).Forget();
            else
                onClosed();
        });
}

Engine::Task<> ConsentForm::Ask(ConsentForm& form, std::function<void()> onClosed)
{
    const AskedQuestion question = QuestionOf(form.CurrentLaw());
    Sheet sheet{.m_from = "Privacy", .m_title = "Your data, your choice", .m_text = question.m_text};
    for (const Choice& choice : question.m_choices)
        sheet.m_buttons.push_back(choice.m_button);
    const std::string pressed = co_await ShowSheet(std::move(sheet));
    for (const Choice& choice : question.m_choices)
        if (choice.m_button.m_name == pressed)
        {
            form.m_phone.m_preferences.Write(choice.m_texts);
            if (form.m_statusListener)
                form.m_statusListener(form.FindStatus());
        }
    onClosed();
}

// ---- What was answered ---------------------------------------------------------------------------------------------

bool ConsentForm::CanShowPersonalisedAds() const
{
    return Read(Purposes) == std::string(PurposeCount, '1');
}

bool ConsentForm::HasVendorConsent(int vendor) const
{
    const std::string vendors = Read(Vendors);
    return vendor > 0 && std::size_t(vendor) <= vendors.size() && vendors[std::size_t(vendor - 1)] == '1';
}

bool ConsentForm::HasAdditionalConsent(int vendor) const
{
    std::string vendors = Read(MoreVendors) + '.';
    std::ranges::replace(vendors, '~', '.');
    return vendors.find('.' + std::to_string(vendor) + '.') != vendors.npos;
}

std::string ConsentForm::Read(std::string_view key) const
{
    return m_phone.m_preferences.Read<std::string>(key);
}

void ConsentForm::WriteIfMissing(std::string_view key, std::string_view text)
{
    if (Read(key).empty())
        m_phone.m_preferences.Write({{std::string(key), std::string(text)}});
}

} // namespace Phones
