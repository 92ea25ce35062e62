#include "tools/balancing/editor/Csv.h"

#include "engine/text/Utf16.h"

#include <stdexcept>

namespace Tools
{

namespace
{

std::string ReadQuoted(std::string_view text, std::size_t& next)
{
    std::string cell;
    while (next < text.size())
    {
        if (text[next] == '"' && !text.substr(next + 1).starts_with('"'))
        {
            ++next;
            return cell;
        }
        next += text[next] == '"'; // Two stand for one.
        cell += text[next++];
    }
    throw std::invalid_argument("a quote never ends");
}

} // namespace

std::vector<CsvLine> ReadCsv(std::string_view text)
{
    if (text.find('\0') != text.npos || Engine::ToUtf8(Engine::ToUtf16(text)) != text)
        throw std::invalid_argument("its letters aren't UTF-8: save it as CSV in UTF-8");
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    std::size_t next = text.starts_with(ByteOrderMark) ? ByteOrderMark.size() : 0;
    std::vector<CsvLine> lines;
    while (next < text.size())
    {
        CsvLine& line = lines.emplace_back(1);
        while (next < text.size() && text[next] != '\n')
        {
            const char character = text[next++];
            if (character == ',')
                line.emplace_back();
            else if (character == '"')
                line.back() += ReadQuoted(text, next);
            else if (character != '\r')
                line.back() += character;
        }
        ++next;
    }
    return lines;
}

std::string WriteCsv(const std::vector<CsvLine>& lines)
{
    std::string text;
    for (const CsvLine& line : lines)
    {
        for (const std::string& cell : line)
        {
            if (&cell != line.data())
                text += ',';
            if (cell.find_first_of(",\"\r\n") == cell.npos)
            {
                text += cell;
                continue;
            }
            text += '"';
            for (const char character : cell)
                text.append(character == '"' ? 2 : 1, character);
            text += '"';
        }
        text += '\n';
    }
    return text;
}

} // namespace Tools
