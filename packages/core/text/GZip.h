#pragma once

#include <string>
#include <string_view>

namespace Core
{

// Any text in gzip's form, as Base64. Unpacking what isn't that is a std::invalid_argument.
std::string GZipData(std::string_view text);
std::string DeGZIPData(std::string_view base64);

} // namespace Core
