#pragma once

#include <cstddef>

namespace Sockets
{

// Each socket is an open file, of which a shell grants a program few at first. Takes as many as it may have, and
// returns how many that are.
std::size_t RaiseLimit();

} // namespace Sockets
