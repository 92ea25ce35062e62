#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Tools
{

using CsvLine = std::vector<std::string>;

// Comma-separated text, as spreadsheets write it: cells with commas, quotes or line ends stand in quotes. A quote that
// never ends, or letters that aren't UTF-8, are a std::invalid_argument.
std::vector<CsvLine> ReadCsv(std::string_view text);
std::string WriteCsv(const std::vector<CsvLine>& lines);

} // namespace Tools
