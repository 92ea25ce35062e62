/*
 * Converts flags, texts and lists to and from their stored forms while an archive reads or writes
 * them. VisitText opens and closes the field, VisitList puts the list format on top, and both
 * report whether the field was there. ListField logs an error when it wasn't, whereas ListFields
 * takes that as the end of the series.
 */
#include "game/data/SettingsFields.h"

#include "engine/text/Format.h"
#include "engine/text/ParseInteger.h"
#include "engine/text/Trim.h"
#include "game/utils/LogID.h"
#include "packages/core/logging/Log.h"

#include <ranges>

namespace Game
{

namespace
{

constexpr char Delimiter = '/';

std::string ToText(const std::vector<std::int32_t>& values)
{
    std::string text;
    for (const std::int32_t value : values)
    {
        if (!text.empty())
            text += Delimiter;
        text += std::to_string(value);
    }
    return text;
}

// With blanks around it, and a sign.
std::optional<std::int32_t> ToNumber(std::string_view text)
{
    text = Engine::Trim(text);
    // " +5 " is cut down to "5", but "+-5" keeps its plus so that it doesn't turn into -5.
    const bool hasPlus = text.starts_with('+') && !text.starts_with("+-");
    return Engine::ParseInteger<std::int32_t>(text.substr(hasPlus));
}

std::vector<std::int32_t> ToList(std::string_view name, std::string_view text)
{
    std::vector<std::int32_t> values;
    for (const auto part : std::views::split(text, Delimiter))
    {
        const auto value = ToNumber({part.begin(), part.end()});
        if (!value)
            Core::Log::Error(
                LogID::EDITOR, "Failed to Load Int List. Invalid Value in {0} at index {1}", name, values.size());
        // The 0 holds the place of a part that is no number, so "4//2" gives 4, 0, 2.
        values.push_back(value.value_or(0));
    }
    return values;
}

// False when the field is missing.
bool VisitText(Engine::Archive& archive, std::string_view name, std::string& value)
{
    if (!archive.BeginField(name))
        return false;
    archive.Value(value);
    if (archive.IsReading())
    {
        // NaN marks that no number was found: only if the archive replaces it does the number, as
        // text, become the value.
        double number = std::numeric_limits<double>::quiet_NaN();
        archive.Value(number);
        if (!std::isnan(number))
            value = Engine::Format("{0}", number);
    }
    archive.EndField();
    return true;
}

bool VisitList(Engine::Archive& archive, std::string_view name, std::vector<std::int32_t>& value)
{
    // Writing sends this text out. In reading it is the fallback: if the archive leaves it alone,
    // parsing it gives the same list again.
    std::string text = ToText(value);
    const bool isThere = VisitText(archive, name, text);
    if (isThere && archive.IsReading())
        value = ToList(name, text);
    return isThere;
}

} // namespace

void FlagField(Engine::Archive& archive, std::string_view name, bool& value)
{
    std::int32_t number = value;
    archive.Field(name, number);
    value = number != 0;
}

void TextField(Engine::Archive& archive, std::string_view name, std::string& value)
{
    // The result is dropped on purpose: a missing text keeps its value and logs nothing.
    VisitText(archive, name, value);
}

void ListField(Engine::Archive& archive, std::string_view name, std::vector<std::int32_t>& value)
{
    if (!VisitList(archive, name, value))
        Core::Log::Error(LogID::EDITOR, "Failed to Load Int List. Does not contain key");
}

void ListFields(
    Engine::Archive& archive, std::string_view nameFormat, std::vector<std::vector<std::int32_t>>& values,
    std::int32_t most)
{
    if (archive.IsReading())
        values.assign(std::size_t(std::max(most, 0)), {});
    std::size_t count = 0;
    while (count < values.size() && VisitList(archive, Engine::Format(nameFormat, count + 1), values[count]))
        ++count;
    // Cuts off the lists that weren't filled: with a limit of 5 and only 1 and 2 stored, the loop
    // stops at count 2 and two lists remain.
    values.resize(count);
}

} // namespace Game
