/*
 * Checks that an event copes with handlers that remove themselves or others, add new ones or
 * destroy the event while it is raised, and that a subscription lasts as long as its holder.
 */
#include "engine/events/Event.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

using namespace Engine;

TEST(Event, CallsItsHandlersInOrderHoweverTheyChangeMeanwhile)
{
    std::string heard;
    Event<char> event;
    const auto note = [&](char c) { heard += c; };
    event.Add(note);
    const HandlerId second = event.Add(note);

    HandlerId self;
    self = event.Add(
        [&](char)
        {
            heard += '!';
            event.Remove(self);
            event.Remove(second);
            event.Add(note);
        });
    // The first raise gives "aa!", as the handler added meanwhile isn't called yet. The second
    // reaches the first handler and the added one, hence "bb".
    event.Raise('a');
    event.Raise('b');
    EXPECT_EQ(heard, "aa!bb");
    event.Remove(second);
    event.Remove({});
    event.Clear();
    event.Raise('c');
    EXPECT_EQ(heard, "aa!bb");
}

TEST(Event, MayGoWhileItIsRaised)
{
    int calls = 0;
    std::optional<Event<>> event(std::in_place);
    event->Add([&] { event.reset(); });
    event->Add([&] { ++calls; });
    event->Raise();
    // The second handler is still called, although the first has destroyed the event.
    EXPECT_EQ(calls, 1);
}

TEST(Subscription, EndsWithItsHolder)
{
    Event<> event;
    int calls = 0;
    {
        Subscription<> first(event, [&] { ++calls; });
        Subscription<> second = std::move(first);
        event.Raise();
    }
    event.Raise();
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(event.Empty());
}
