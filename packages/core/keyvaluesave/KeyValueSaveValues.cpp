/*
 * Gives typed access to the values of a save and holds no state of its own: each method picks a
 * dictionary with Chunk(chunk) and passes the key, with the value or default if there is one, to
 * the method of the same name there. Nested dictionaries and lists travel as shared pointers, the
 * other values as plain ones. What a missing key or a value of another type leads to is therefore
 * decided by the dictionary, not here.
 */
#include "packages/core/keyvaluesave/KeyValueSave.h"

// The typed values of a save: each operation is that of the chunk's dictionary.
namespace Core
{

// The chunk is asked for again at each call and no reference to its dictionary is kept between
// calls. The other accessors follow the same pattern, so a new type needs a pair like this one.
bool KeyValueSave::GetBool(Key key, bool defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetBool(key, defaultValue);
}

void KeyValueSave::SetBool(Key key, bool value, ChunkId chunk)
{
    Chunk(chunk).SetBool(key, value);
}

std::uint8_t KeyValueSave::GetByte(Key key, std::uint8_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetByte(key, defaultValue);
}

void KeyValueSave::SetByte(Key key, std::uint8_t value, ChunkId chunk)
{
    Chunk(chunk).SetByte(key, value);
}

std::int16_t KeyValueSave::GetShort(Key key, std::int16_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetShort(key, defaultValue);
}

// The parameter's type sets the range: an integer that is too wide is converted before the
// dictionary sees it, so 70000 arrives as 70000 - 65536 = 4464.
void KeyValueSave::SetShort(Key key, std::int16_t value, ChunkId chunk)
{
    Chunk(chunk).SetShort(key, value);
}

std::uint16_t KeyValueSave::GetUShort(Key key, std::uint16_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetUShort(key, defaultValue);
}

void KeyValueSave::SetUShort(Key key, std::uint16_t value, ChunkId chunk)
{
    Chunk(chunk).SetUShort(key, value);
}

std::int32_t KeyValueSave::GetInt(Key key, std::int32_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetInt(key, defaultValue);
}

void KeyValueSave::SetInt(Key key, std::int32_t value, ChunkId chunk)
{
    Chunk(chunk).SetInt(key, value);
}

std::uint32_t KeyValueSave::GetUInt(Key key, std::uint32_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetUInt(key, defaultValue);
}

void KeyValueSave::SetUInt(Key key, std::uint32_t value, ChunkId chunk)
{
    Chunk(chunk).SetUInt(key, value);
}

std::int64_t KeyValueSave::GetLong(Key key, std::int64_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetLong(key, defaultValue);
}

void KeyValueSave::SetLong(Key key, std::int64_t value, ChunkId chunk)
{
    Chunk(chunk).SetLong(key, value);
}

std::uint64_t KeyValueSave::GetULong(Key key, std::uint64_t defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetULong(key, defaultValue);
}

void KeyValueSave::SetULong(Key key, std::uint64_t value, ChunkId chunk)
{
    Chunk(chunk).SetULong(key, value);
}

float KeyValueSave::GetFloat(Key key, float defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetFloat(key, defaultValue);
}

void KeyValueSave::SetFloat(Key key, float value, ChunkId chunk)
{
    Chunk(chunk).SetFloat(key, value);
}

double KeyValueSave::GetDouble(Key key, double defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetDouble(key, defaultValue);
}

void KeyValueSave::SetDouble(Key key, double value, ChunkId chunk)
{
    Chunk(chunk).SetDouble(key, value);
}

Decimal KeyValueSave::GetDecimal(Key key, Decimal defaultValue, ChunkId chunk)
{
    // The default came by value and isn't needed afterwards, so it is moved on instead of being
    // copied again.
    return Chunk(chunk).GetDecimal(key, std::move(defaultValue));
}

void KeyValueSave::SetDecimal(Key key, Decimal value, ChunkId chunk)
{
    Chunk(chunk).SetDecimal(key, std::move(value));
}

Engine::DateTime KeyValueSave::GetDateTime(Key key, Engine::DateTime defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetDateTime(key, defaultValue);
}

void KeyValueSave::SetDateTime(Key key, Engine::DateTime value, ChunkId chunk)
{
    Chunk(chunk).SetDateTime(key, value);
}

// The default is only a view, so its text has to live until the call returns; the result is a
// string of its own.
std::string KeyValueSave::GetString(Key key, std::string_view defaultValue, ChunkId chunk)
{
    return Chunk(chunk).GetString(key, defaultValue);
}

// Chosen by passing std::nullopt as the default. The result can then hold no text at all, which
// differs from holding an empty one.
std::optional<std::string> KeyValueSave::GetString(Key key, std::nullopt_t, ChunkId chunk)
{
    return Chunk(chunk).GetString(key, std::nullopt);
}

// An empty optional goes on as it is, so it stays distinct from an empty text.
void KeyValueSave::SetString(Key key, std::optional<std::string_view> value, ChunkId chunk)
{
    Chunk(chunk).SetString(key, value);
}

std::shared_ptr<KVSDictionary> KeyValueSave::GetDictionary(Key key, bool createIfDoesntExist, ChunkId chunk)
{
    return Chunk(chunk).GetDictionary(key, createIfDoesntExist);
}

// Returns what the dictionary answers, not the argument, which has been moved from by then.
std::shared_ptr<KVSDictionary>
KeyValueSave::SetDictionary(Key key, std::shared_ptr<KVSDictionary> dictionary, ChunkId chunk)
{
    return Chunk(chunk).SetDictionary(key, std::move(dictionary));
}

std::shared_ptr<KVSList> KeyValueSave::GetList(Key key, bool createIfDoesntExist, ChunkId chunk)
{
    return Chunk(chunk).GetList(key, createIfDoesntExist);
}

std::shared_ptr<KVSList> KeyValueSave::SetList(Key key, std::shared_ptr<KVSList> list, ChunkId chunk)
{
    return Chunk(chunk).SetList(key, std::move(list));
}

void KeyValueSave::RemoveKey(Key key, ChunkId chunk)
{
    Chunk(chunk).RemoveKey(key);
}

bool KeyValueSave::ContainsKey(Key key, ChunkId chunk)
{
    return Chunk(chunk).ContainsKey(key);
}

} // namespace Core
