#include "packages/consent/providers/OptOutString.h"

namespace Privacy
{

namespace
{

constexpr std::string_view NationalSection = "7";
constexpr std::string_view DefaultSection = "-1"; // Of the text that an application writes before any form does.

// Letters stand for six bits each.
constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

constexpr std::size_t Version = 0;
constexpr std::size_t OptOuts = 3; // Of sale, of sharing, and of adverts made for them: two bits each.
constexpr std::size_t IsOptedOut = 1;

} // namespace

std::optional<bool> ReadOptOut(std::string_view sectionIds, std::string_view text)
{
    if (!sectionIds.empty() && sectionIds != NationalSection && sectionIds != DefaultSection)
        return std::nullopt;
    if (text.empty())
        return false;
    const std::size_t header = text.find('~');
    const std::string_view section = header == text.npos ? "" : text.substr(header + 1);
    if (section.size() <= OptOuts || section[Version] != 'B')
        return std::nullopt;
    const std::size_t choices = Letters.find(section[OptOuts]);
    if (choices == Letters.npos)
        return std::nullopt;
    return choices >> 4 == IsOptedOut || (choices >> 2 & 3) == IsOptedOut || (choices & 3) == IsOptedOut;
}

} // namespace Privacy
