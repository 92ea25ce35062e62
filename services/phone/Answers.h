#pragma once

#include "engine/text/EnumNames.h"

#include <array>
#include <functional>

namespace Engine
{
class Random;
} // namespace Engine

namespace Phones
{

// What an application may ask of a phone's services.
enum class Question
{
    ShopSupport,     // Whether there is a shop at all.
    ShopPrices,      //
    ShopSheet,       // To buy something: the sheet doesn't come.
    ShopPayment,     // What became of it: the payment stays as it is.
    ShopPurchases,   //
    ShopConsume,     //
    ShopAcknowledge, //
    ConsentStatus,   //
    ConsentForm,     // It closes unanswered.
    AdvertsStart,    //
    Adverts,         // There are none.
    AdvertsShow,     //
    Attribution,     //
    Sharing,         // The sheet does not come.
    GamesSignIn,     //
    SavedGamesOpen,  // These two: the phone is offline.
    SavedGamesSave,  //
    MessagesSupport, // Whether servers can reach the phone at all.
    MessagesToken,   //
    MessagesTopics   //
};
constexpr auto EnumNames(Question)
{
    return Engine::NamesBetween<Question::ShopSupport, Question::MessagesTopics>();
}

// How a phone's services answer: never inside the call but in a later frame, in the order of the questions, and as they
// were told to. Late answers may overtake one another.
class Answers
{
public:
    enum class Manner
    {
        Works,
        Fails,
        IsSilent,
        Repeats // It works, and the answer comes once more a moment later.
    };
    struct Reply
    {
        Manner m_manner = Manner::Works;
        float m_seconds = 0; // By which it comes later, of real time.
    };

    // For tests, and for developers. It holds for the questions that come from now on.
    Reply& operator[](Question question) { return m_replies[std::size_t(question)]; }
    // Draws how each question is answered from now on: well, as a rule. Now and then it is to be drawn anew.
    void Draw(Engine::Random& chance);

    // Whether a question brings about what it asks for, though the answer may never come.
    bool Works(Question question) const { return m_replies[std::size_t(question)].m_manner != Manner::Fails; }
    // Calls a service's answer when its time has come, with whether it works.
    void Give(Question question, std::function<void(bool works)> answer) const;

private:
    std::array<Reply, EnumNames(Question()).size()> m_replies;
};
constexpr auto EnumNames(Answers::Manner)
{
    return Engine::NamesBetween<Answers::Manner::Works, Answers::Manner::Repeats>();
}

} // namespace Phones
