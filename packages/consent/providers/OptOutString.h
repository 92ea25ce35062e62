#pragma once

#include <optional>
#include <string_view>

namespace Privacy
{

// Whether somebody objects to the sale of their data, or to adverts that are made for them, by what the phone keeps of
// it. Nobody does before they say so. None for a text that this can't read.
std::optional<bool> ReadOptOut(std::string_view sectionIds, std::string_view text);

} // namespace Privacy
