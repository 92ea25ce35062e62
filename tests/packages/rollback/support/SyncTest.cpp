/*
 * Finds the first byte at which a repeated simulation departs from the original one. The session's
 * states are copied, a rollback is forced, a tick without a new sub-step simulates the frames
 * again, and the copies are compared from the oldest on. Only when two differ is the state saved
 * once more, to find the name of the field.
 */
#include "tests/packages/rollback/support/SyncTest.h"

#include "engine/text/Format.h"
#include "packages/rollback/IRollbackSimulator.h"
#include "packages/rollback/RollbackSession.h"

namespace Rollback
{

namespace
{

using State = std::vector<std::uint8_t>;

// The saved states from the oldest frame to the newest, and the one after them.
std::vector<State> SaveStates(const RollbackSession& session, IRollbackSimulator& simulator)
{
    std::vector<State> states;
    const auto add = [&](const RollbackDataBuffer& state)
    { states.emplace_back(state.Bytes().begin(), state.Bytes().end()); };
    for (const RollbackFrame& frame : session.History())
        add(frame.m_gameStateData);
    RollbackDataBuffer now(session.Config().m_maxGameStateBufferCapacity);
    simulator.SaveGameState(now);
    add(now);
    return states;
}

std::string NameField(std::size_t offset, const RollbackSession& session, IRollbackSimulator& simulator)
{
    // The first entry makes sure that something precedes each offset. With fields at 0, 0, 4 and
    // 8, offset 5 gives the one at 4, at byte 1; offset 0 gives the later of the two, so a real
    // name goes before "state".
    std::vector<Rollback::ByteField> fields{{0, "state", -1}};
    RollbackDataBuffer state(session.Config().m_maxGameStateBufferCapacity);
    state.NameFields(fields);
    simulator.SaveGameState(state);
    const auto after = std::ranges::upper_bound(fields, offset, {}, &Rollback::ByteField::m_offset);
    const Rollback::ByteField& field = *std::prev(after);
    const std::string index = field.m_index < 0 ? "" : Engine::Format("[{0}]", field.m_index);
    return Engine::Format("{0}{1} at byte {2}", field.m_name, index, offset - field.m_offset);
}

} // namespace

std::string FindDivergence(RollbackSession& session, IRollbackSimulator& simulator)
{
    session.Tick(false); // What has arrived meanwhile may change the frames.
    const Frame oldest = session.OldestFrame()->m_frameNumber;
    const std::vector<State> before = SaveStates(session, simulator);
    session.ForceRollback();
    session.Tick(false);
    const std::vector<State> after = SaveStates(session, simulator);

    for (std::size_t i = 0; i < before.size(); ++i)
    {
        // Both ends are checked, because the comparison stops at the end of the shorter state. If
        // 8 bytes became 12 and the first 8 agree, the difference is at offset 8.
        const auto [was, is] = std::ranges::mismatch(before[i], after[i]);
        if (was != before[i].end() || is != after[i].end())
            return Engine::Format(
                "Frame {0}: {1}", oldest + Frame(int(i)),
                NameField(std::size_t(was - before[i].begin()), session, simulator));
    }
    return {};
}

} // namespace Rollback
