#pragma once

#include <cstdint>
#include <string_view>

namespace Engine
{

// SipHash-1-3 by a secret of this process, so another one each time. Who sends a table could otherwise choose keys that
// all have the same hash, and each look-up would go through all of them.
std::uint64_t HashText(std::string_view text);

} // namespace Engine
