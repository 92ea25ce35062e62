/*
 * Turns a phone's state into switches and buttons for the developers' menu. Switches read and
 * write the phone itself through references, so they show what is set now, also when something
 * else has set it. The buttons act on the ledger or the messenger and return a text on what to
 * expect. The list is built anew at each call.
 */
#include "services/phone/PhoneCheats.h"

#include "services/phone/Phone.h"

namespace Phones
{

using Manner = Answers::Manner;
using UI::Cheat;

namespace
{

constexpr float Late = 5; // In seconds.

// A reply has one manner, so the switches made here for a question exclude one another: turning on
// "Twice" while "Fails" is on turns "Fails" off. Turning off the one that is on leads back to
// Works.
Cheat::Switch SwitchManner(Answers::Reply& reply, Manner manner)
{
    return {
        [&reply, manner] { return reply.m_manner == manner; },
        [&reply, manner](bool on) { reply.m_manner = on ? manner : Manner::Works; }};
}

} // namespace

std::vector<Cheat> PhoneCheats::Cheats()
{
    std::vector<Cheat> cheats;
    cheats.push_back(
        {{"Allowed", "Phone/Notifications"},
         Cheat::Switch{
             [&permissions = m_phone.m_permissions]
             { return permissions.HasUserAuthorizedPermission(Permissions::Notices); },
             [&permissions = m_phone.m_permissions](bool on) {
                 permissions.Set(Permissions::Notices, on ? Permissions::State::Granted : Permissions::State::Invalid);
             }}});
    for (const auto& [name, question] : EnumNames(Question()))
    {
        const std::string path = "Phone/Answers/" + std::string(name);
        // A reference to an element of the array in Answers, which doesn't move, so the switches
        // can hold it as long as the phone lives.
        Answers::Reply& reply = m_phone.m_answers[question];
        cheats.push_back({{"Fails", path}, SwitchManner(reply, Manner::Fails)});
        cheats.push_back({{"Silent", path}, SwitchManner(reply, Manner::IsSilent)});
        cheats.push_back({{"Twice", path}, SwitchManner(reply, Manner::Repeats)});
        // Apart from the manner, so it goes together with the others: "Twice" and "Late" bring the
        // answers after 5 and 5.3 seconds. It also shows as on for a shorter delay that was drawn
        // by chance.
        cheats.push_back(
            {{"Late", path},
             Cheat::Switch{
                 [&reply] { return reply.m_seconds > 0; }, [&reply](bool on) { reply.m_seconds = on ? Late : 0; }}});
    }
    for (const bool isPaid : {true, false})
        cheats.push_back(
            {{isPaid ? "Pay what is pending" : "Decline what is pending", "Phone"},
             [&purchases = m_phone.m_purchases, isPaid]
             {
                 purchases.SettlePending(isPaid);
                 return std::string("The game hears of it when it next asks");
             }});
    cheats.push_back(
        {{"New address for messages", "Phone/Notifications"},
         [&messenger = m_phone.m_messenger]
         {
             messenger.RenewToken();
             return std::string("The topics have to be followed anew");
         }});
    // Raised on the messenger directly, without a question to m_answers, so no manner or delay
    // from above applies to this step.
    cheats.push_back(
        {{"Message from a server", "Phone/Notifications"},
         [&messenger = m_phone.m_messenger]
         {
             messenger.MessageReceived.Raise(
                 {.m_id = "cheat",
                  .m_data = {{"deep_link", "tavelu-parvolo://Menu"}},
                  .m_notification = {{"A message", "It leads to the menu."}}});
             return std::string("It shows if notifications are allowed");
         }});
    // The id is copied into the cheat, which therefore doesn't depend on the product in the list
    // once the loop has moved on.
    for (const ShopProduct& product : m_phone.m_prices.All())
        cheats.push_back(
            {{product.m_title, "Phone/Bought on another device"},
             [&purchases = m_phone.m_purchases, id = product.m_id]
             {
                 purchases.Place(id, "", OrderState::Paid);
                 return std::string("The game hears of it when it next asks");
             }});
    return cheats;
}

} // namespace Phones
