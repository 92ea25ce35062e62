#pragma once

#include <string_view>

namespace Rooms
{

// Of the names of friends' rooms, which people read to each other.
constexpr std::string_view CodeCharacters = "ACDEFGHJKMNPQRTUVWXY34679";

} // namespace Rooms
