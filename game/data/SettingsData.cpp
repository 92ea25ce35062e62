/*
 * Moves settings between their members and one flat JSON object. The direction is fixed at
 * construction: with m_written set values are stored, otherwise they are looked up in m_read.
 * Flags pass through Number as integers and lists through the text form, so ToText and ToList must
 * stay mirror images.
 */
#include "game/data/SettingsData.h"

#include "engine/text/ParseInteger.h"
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

std::vector<std::int32_t> ToList(std::string_view key, std::string_view text)
{
    std::vector<std::int32_t> values;
    for (const auto part : std::views::split(text, Delimiter))
    {
        const auto value = Engine::ParseInteger<std::int32_t>({part.begin(), part.end()});
        // A bad part is logged and still takes its place as 0, so later numbers keep their index:
        // "10/x/6" becomes 10, 0, 6.
        if (!value)
            Core::Log::Error(
                LogID::EDITOR, "Failed to Load Int List. Invalid Value in {0} at index {1}", key, values.size());
        values.push_back(value.value_or(0));
    }
    return values;
}

} // namespace

void SettingsData::Value(std::string_view key, bool& value)
{
    // Starting from the current flag makes it the fallback when the key is missing. Any number but
    // 0 reads as true.
    std::int32_t number = value;
    Number(key, number);
    value = number != 0;
}

void SettingsData::Value(std::string_view key, std::string& value)
{
    if (m_written)
        (*m_written)[std::string(key)] = value;
    else if (const Engine::JsonValue* found = m_read->Find(key); found && !found->IsNull())
        found->Visit(
            [&value]<class T>(const T& content)
            {
                // A number stored in place of a text is turned into one, so 5 reads as "5".
                // Content that can't be formatted leaves the value alone.
                if constexpr (std::constructible_from<Engine::FormatArgument, const T&>)
                    value = Engine::Format("{0}", content);
            });
}

void SettingsData::Value(std::string_view key, std::vector<std::int32_t>& value)
{
    if (m_written)
    {
        (*m_written)[std::string(key)] = ToText(value);
        return;
    }
    // Looked up before the text is read, because a missing key would otherwise leave the text
    // empty and wipe the list.
    const Engine::JsonValue* found = m_read->Find(key);
    if (!found || found->IsNull())
    {
        Core::Log::Error(LogID::EDITOR, "Failed to Load Int List. Does not contain key");
        return;
    }
    std::string text;
    Value(key, text);
    value = ToList(key, text);
}

void SettingsData::Values(std::string_view keyFormat, std::vector<std::vector<std::int32_t>>& values, std::int32_t most)
{
    if (m_written)
    {
        // Keys count from 1 while indices count from 0, and the limit plays no part in writing.
        for (std::size_t i = 0; i < values.size(); ++i)
            Value(Engine::Format(keyFormat, i + 1), values[i]);
        return;
    }
    values.clear();
    for (std::int32_t number = 1; number <= most; ++number)
    {
        const std::string key = Engine::Format(keyFormat, number);
        // The first gap ends the reading: with 1 and 3 stored, only 1 is read. Asking first also
        // avoids the error that Value logs for a missing list.
        if (!m_read->ContainsKey(key))
            return;
        Value(key, values.emplace_back());
    }
}

} // namespace Game
