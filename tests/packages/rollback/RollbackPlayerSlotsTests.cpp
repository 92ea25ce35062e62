/*
 * Walks one table of three slots through joins, leaves, swaps and a clear, and checks which slot
 * each player gets. Returning players find their old slot if it is still kept for them; a newcomer
 * takes an unused slot first, then the one left longest ago. At the end, tables with impossible
 * names are written, and reading them has to throw.
 */
#include "engine/context/Context.h"
#include "engine/diagnostics/Console.h"
#include "packages/rollback/RollbackPlayerSlots.h"

#include <gtest/gtest.h>

using namespace Rollback;

class RollbackPlayerSlotsTest : public testing::Test
{
protected:
    Engine::Context m_application;
    Engine::Context::Scope m_current{m_application};
    Engine::ConsoleCapture m_console;
};

TEST_F(RollbackPlayerSlotsTest, APlayerWhoReturnsFindsTheirSlotUnlessItWasNeeded)
{
    RollbackPlayerSlots slots(3);
    EXPECT_EQ(slots.AddPlayer("a"), 0);
    EXPECT_EQ(slots.AddPlayer("b"), 1);
    EXPECT_EQ(slots.RemovePlayer("b", Frame(5)), 1);
    EXPECT_EQ(slots.RemovePlayer("a", Frame(6)), 0);
    EXPECT_EQ(slots.AddPlayer("a"), 0);
    EXPECT_EQ(slots.AddPlayer("c"), 2); // Never used.
    EXPECT_EQ(slots.RemovePlayer("a", Frame(7)), 0);
    EXPECT_EQ(slots.AddPlayer("d"), 1); // Held the longest.
    // Slot 1 is d's now, so b gets the one that a left.
    EXPECT_EQ(slots.AddPlayer("b"), 0);
    EXPECT_EQ(slots.AddPlayer("a"), -1);
    EXPECT_EQ(slots.RemovePlayer("a", Frame(8)), -1);
    EXPECT_EQ(ToText(slots), "players:3, slots:[(New, b), (New, d), (New, c)], maxSlots:3");

    EXPECT_EQ(slots.SwapPlayerSlot("b", 2), 0);
    // Already there, so the same slot comes back.
    EXPECT_EQ(slots.SwapPlayerSlot("b", 2), 2);
    EXPECT_EQ(slots.SwapPlayerSlot("b", 3), -1);
    slots.RemovePlayer("d", Frame(9));
    slots.Clear(true, Frame(10));
    EXPECT_EQ(slots.AddPlayer("d"), 1);
    EXPECT_EQ(slots.AddPlayer("d"), -1); // Has that one.
    EXPECT_EQ(ToText(slots), "players:1, slots:[(Retained, c), (Rejoined, d), (Retained, b)], maxSlots:3");

    // The first name would then stand in two slots, and the second is far too long.
    for (const std::string& lie : {std::string("d"), std::string(1000, 'e')}) // Of a host.
    {
        slots.Slots()[0].m_player = lie;
        ByteWriter writer(2000);
        slots.Serialise(writer);
        ByteReader reader(writer.Written());
        EXPECT_THROW(RollbackPlayerSlots(3).Deserialise(reader), std::out_of_range);
    }
}
