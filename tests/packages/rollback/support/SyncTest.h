#pragma once

#include <string>

namespace Rollback
{

class IRollbackSimulator;
class RollbackSession;

// Whether a simulator really goes by nothing but its saved state and the inputs: simulates all frames that its session
// still holds again, and compares the states byte by byte. Answers where they differ first, by the names that the
// simulator gives to its fields, or nothing. Call it between ticks, as often as you like; the session goes on.
std::string FindDivergence(RollbackSession& session, IRollbackSimulator& simulator);

} // namespace Rollback
