#pragma once

#include "engine/random/Random.h"
#include "services/phone/Answers.h"
#include "services/phone/KeptRecord.h"
#include "services/phone/Sdks.h"
#include "services/phone/adverts/AdNetwork.h"
#include "services/phone/analytics/Attribution.h"
#include "services/phone/analytics/CloudAnalytics.h"
#include "services/phone/browser/Browser.h"
#include "services/phone/consent/ConsentForm.h"
#include "services/phone/games/GamesService.h"
#include "services/phone/notifications/Messenger.h"
#include "services/phone/notifications/NoticeBoard.h"
#include "services/phone/notifications/Permissions.h"
#include "services/phone/shop/Ledger.h"
#include "services/phone/shop/PriceList.h"

namespace Engine
{
class Application;
} // namespace Engine

namespace Phones
{

struct PhoneSettings
{
    // Of what the phone keeps. Without one it forgets all in the end.
    std::filesystem::path m_folder = {};
    // Of what belongs to the person's account, and is the same on all their phones. Without one it lies in the phone's.
    std::filesystem::path m_accountFolder = {};
    // What the shop sells.
    std::filesystem::path m_priceList = "content/Phone/Shop.json";
    // The pictures of its adverts.
    std::filesystem::path m_adverts = "content/Phone/Adverts";
};

// A phone with what it offers to applications: a shop, a browser, a form for consent, adverts, services that collect
// events, saved games, notifications, messages from servers, and a way to share. They are stand-ins that behave: what
// an application does there is kept by the phone, whatever becomes of the application.
//
//     Phone phone({.m_folder = "play-data/phone"});
//     phone.Install(application);
//
// Applications reach the services as on a real phone, by the names of their classes (engine/plugins/Plugins.h), and
// never meet this one. Those that nobody has installed anywhere run on a forgetful phone of their own. What the phone
// asks the person is a Sheet; what goes wrong is up to m_answers. To add a service, see shop/AndroidStore.cpp: it
// registers a class, reads and writes a KeptRecord here, and answers through m_answers.
class Phone
{
public:
    explicit Phone(const PhoneSettings& settings = {});
    Phone(const Phone&) = delete;
    Phone& operator=(const Phone&) = delete;

    // Before the application's first frame. The phone has to outlive it.
    void Install(Engine::Application& application);
    // Somebody else takes the phone, whose things lie in that folder. Nobody tells the application.
    void ChangeAccount(const std::filesystem::path& folder);
    // For an application's own code. What the phone has by name isn't among them.
    Sdks GetSdks();
    // Whether the current application's phone shows something that the person has to answer.
    static bool IsAsking();
    // The one that the current application runs on.
    static Phone& Current();
    // By which a service knows the phone, for as long as the person has it.
    std::string Identifier(std::string_view service);

    int m_androidVersion = 33; // As Android counts itself: 33 is Android 13.
    Answers m_answers;
    Engine::Random m_chance{1}; // Decides on what the services do unasked.
    PriceList m_prices;
    Ledger m_purchases;
    std::optional<ConsentLaw> m_law = {}; // In place of that of the country where the phone is.
    KeptValues m_preferences;             // What the services tell all that ask: texts by key.
    ConsentForm m_consent{*this};
    AdNetwork m_adverts;
    CloudAnalytics m_cloudAnalytics;
    Attribution m_attribution;
    Browser m_browser;
    GamesService m_games;
    Permissions m_permissions;
    NoticeBoard m_notices;
    Messenger m_messenger;
    std::filesystem::path m_sharedFolder; // What the person has shared last; empty when nothing is kept.

private:
    std::filesystem::path m_crashNotes; // Of the application that runs.
};

} // namespace Phones
