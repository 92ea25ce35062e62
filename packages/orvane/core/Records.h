#pragma once

#include "engine/json/JsonRecords.h"
#include "engine/time/DateTime.h"

#include <exception>
#include <optional>
#include <string>
#include <string_view>

namespace Orvane
{

// A value for which the back-end isn't strict about the kind: numbers may come as texts, flags as numbers, and null
// stands for nothing, zero or false. Texts, integers, bool and Engine::DateTime can be asked for; what has no such
// meaning is a std::invalid_argument.
template<class T>
T ConvertTo(const Engine::JsonValue& value);
template<>
std::string ConvertTo(const Engine::JsonValue& value);
template<>
bool ConvertTo(const Engine::JsonValue& value);
template<>
Engine::DateTime ConvertTo(const Engine::JsonValue& value);
template<>
std::int64_t ConvertTo(const Engine::JsonValue& value);
template<>
std::int32_t ConvertTo(const Engine::JsonValue& value);

// Reads records with such values.
class ReplyReader : public Engine::JsonRecordReader
{
public:
    using JsonRecordReader::JsonRecordReader;

    using JsonRecordReader::Value;
    void Value(bool& value) override { value = ConvertTo<bool>(Top()); }
    void Value(std::int64_t& value) override { value = ConvertTo<std::int64_t>(Top()); }
    void Value(std::string& value) override { value = ConvertTo<std::string>(Top()); }
};

// For the Visit functions of such records: a value that may be missing, and moments, which come as texts.
template<class T>
void VisitOptional(Engine::Archive& archive, std::string_view name, std::optional<T>& value)
{
    T read{};
    if (archive.Field(name, read))
        value = std::move(read);
}
void VisitOptional(Engine::Archive& archive, std::string_view name, std::optional<Engine::DateTime>& value);
void RequireTime(Engine::Archive& archive, std::string_view name, Engine::DateTime& value);

void LogUnreadable(std::string_view failure, const Engine::JsonDictionary& data, const std::exception& error);

// What a reader makes of the back-end's data, or none when it raises an error. Then the log tells why.
template<class Read>
auto TryRead(const Engine::JsonDictionary& data, std::string_view failure, Read read)
    -> std::optional<std::invoke_result_t<Read, const Engine::JsonDictionary&>>
{
    try
    {
        return read(data);
    }
    catch (const std::exception& error)
    {
        LogUnreadable(failure, data, error);
        return std::nullopt;
    }
}

// The same for a record that names its fields. It may raise errors here.
template<class T>
T ReadRecord(const Engine::JsonDictionary& data)
{
    T record;
    const Engine::JsonValue root(data);
    ReplyReader reader(root);
    record.Visit(reader);
    return record;
}
template<class T>
std::optional<T> ReadRecord(const Engine::JsonDictionary& data, std::string_view failure)
{
    return TryRead(data, failure, [](const Engine::JsonDictionary& fields) { return ReadRecord<T>(fields); });
}

} // namespace Orvane
