#pragma once

#include <cstddef>
#include <string_view>

namespace Rooms
{

// The names of friends' rooms are codes, which people read to each other. A region has 244 million: somebody who tries
// them from one address gets through 100000 in a minute, and so finds one of 100 rooms in 25.
constexpr std::string_view CodeCharacters = "ACDEFGHJKMNPQRTUVWXY34679";
constexpr std::size_t CodeLength = 8; // With the region's two letters.

} // namespace Rooms
