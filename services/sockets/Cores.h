#pragma once

#include <cstddef>

namespace Sockets
{

// How many this process may use.
std::size_t CountCores();

} // namespace Sockets
