/*
 * Turns a tree of dictionaries and lists into compressed MessagePack data and back. Serialize
 * walks the tree with one Encoder, whose packer and hand-written fields share a single output, and
 * compresses the result. Deserialize unpacks and parses the bytes, then descends through
 * ReadObject and ReadField to ReadValue, which picks a reader by the stored type key and so
 * returns to ReadObject for nested data. Type errors from MessagePack and refused decimals come
 * out as KVSSerializerException.
 */
#include "packages/core/keyvaluesave/KVSSerializer.h"

#include "packages/core/keyvaluesave/BlockCompression.h"
#include "packages/core/keyvaluesave/KVSList.h"
#include "packages/core/keyvaluesave/MessagePack.h"

#include <bit>

namespace Core
{

// Every object is an array that holds its one field, and every value a pair of its type key and its object. Nil stands
// for a value that there is none of.
namespace
{

constexpr std::uint8_t Float32 = 0xca;
constexpr std::uint8_t Float64 = 0xcb;

constexpr std::int8_t TimestampExtension = -1;
constexpr std::int64_t NanosecondsPerTick = 100;
constexpr std::int64_t FirstSecond = -62'135'596'800; // 1 January 0001, from 1970.
constexpr std::int64_t LastSecond = 253'402'300'799;  // The end of 9999.

class Encoder
{
public:
    void Write(const KVSDictionary& dictionary)
    {
        Enter();
        m_packer.pack_map(std::uint32_t(dictionary.Values().size()));
        for (const auto& [key, value] : dictionary.Values())
        {
            m_packer.pack(key);
            Write(value);
        }
        // Undoes the count of Enter, so that only nesting adds up and not neighbours.
        --m_depth;
    }

    std::vector<std::uint8_t> Take() { return std::move(m_output.m_bytes); }

private:
    void Write(const KVSList& list)
    {
        Enter();
        m_packer.pack_array(std::uint32_t(list.Count()));
        for (const KVSValue& value : list.Values())
            Write(value);
        --m_depth;
    }

    void Enter()
    {
        // Also ends the recursion for a dictionary that contains itself through a shared pointer.
        if (++m_depth > KVSSerializer::MaximumDepth)
            throw KVSSerializerException("Save data is nested too deeply");
        m_packer.pack_array(1);
    }

    void Write(const KVSValue& value)
    {
        // The map or array header has already announced this value, so something must be written
        // even when there is none.
        if (std::holds_alternative<std::monostate>(value))
        {
            m_packer.pack_nil();
            return;
        }
        m_packer.pack_array(2);
        // The type key is the position in the KVSValue variant. Reordering the alternatives would
        // make stored saves read as other kinds. An integer 5 becomes [key, [5]].
        m_packer.pack_fix_int32(std::int32_t(value.index()));
        std::visit([this](const auto& object) { WriteObject(object); }, value);
    }

    template<class T>
    void WriteObject(const T& value)
    {
        m_packer.pack_array(1);
        WriteField(value);
    }
    template<class T>
    void WriteObject(const std::shared_ptr<T>& object)
    {
        Write(*object);
    }
    // Never reached, as Write has dealt with this case, but std::visit needs an overload for every
    // alternative.
    void WriteObject(std::monostate) {}

    void WriteField(std::integral auto value) { m_packer.pack(value); }
    void WriteField(float value)
    {
        // Written past the packer, marker first and then the exact bits: 1.0f gives ca 3f 80 00
        // 00.
        m_output.WriteBigEndian(Float32);
        m_output.WriteBigEndian(std::bit_cast<std::uint32_t>(value));
    }
    void WriteField(double value)
    {
        m_output.WriteBigEndian(Float64);
        m_output.WriteBigEndian(std::bit_cast<std::uint64_t>(value));
    }
    void WriteField(const Decimal& value) { m_packer.pack(value.Text()); }
    void WriteField(const std::optional<std::string>& value)
    {
        if (value)
            m_packer.pack(*value);
        else
            m_packer.pack_nil();
    }
    // The smallest of the three standard timestamps that holds the time.
    void WriteField(Engine::DateTime value)
    {
        const std::int64_t sinceFirstSecond = value.Ticks() / Engine::DateTime::TicksPerSecond;
        // Ticks count from year 1, timestamps from 1970. An earlier time is negative here and
        // wraps to a huge unsigned number, which sends it to the 12-byte form below.
        const std::uint64_t seconds = std::uint64_t(sinceFirstSecond + FirstSecond);
        const std::uint64_t nanoseconds =
            std::uint64_t(value.Ticks() % Engine::DateTime::TicksPerSecond * NanosecondsPerTick);
        if (seconds >> 34)
        {
            // Only the header is written by pack_ext, so the fields after it must add up to the
            // announced size: here 4 + 8 bytes.
            m_packer.pack_ext(12, TimestampExtension);
            m_output.WriteBigEndian(std::uint32_t(nanoseconds));
            m_output.WriteBigEndian(seconds);
        }
        else if (nanoseconds || seconds >> 32)
        {
            m_packer.pack_ext(8, TimestampExtension);
            // Nanoseconds stay below 2^30, so they fit exactly above the 34 bits of the seconds.
            m_output.WriteBigEndian(nanoseconds << 34 | seconds);
        }
        else
        {
            m_packer.pack_ext(4, TimestampExtension);
            m_output.WriteBigEndian(std::uint32_t(seconds));
        }
    }

    // Declared before m_packer, which holds a reference to it.
    MessagePackOutput m_output;
    msgpack::packer<MessagePackOutput> m_packer{m_output};
    std::size_t m_depth = 0;
};

KVSValue ReadValue(const msgpack::object& item);

std::span<const msgpack::object> Elements(const msgpack::object& item)
{
    if (item.type != msgpack::type::ARRAY)
        throw msgpack::type_error();
    return {item.via.array.ptr, item.via.array.size};
}

template<class T>
void ReadField(const msgpack::object& field, T& value)
{
    // Serves the kinds without an overload of their own. A number too large for the target, such
    // as 300 for a byte, raises a type_error.
    field.convert(value);
}

void ReadField(const msgpack::object& field, std::optional<std::string>& value)
{
    if (!field.is_nil())
        value = field.as<std::string>();
}

void ReadField(const msgpack::object& field, Decimal& value)
{
    value = Decimal(field.as<std::string_view>());
}

void ReadField(const msgpack::object& field, Engine::DateTime& value)
{
    if (field.type != msgpack::type::EXT || field.via.ext.type() != TimestampExtension)
        throw msgpack::type_error();

    const char* data = field.via.ext.data();
    std::int64_t seconds = 0;
    std::int64_t nanoseconds = 0;
    switch (field.via.ext.size)
    {
    case 4:
        seconds = ReadBigEndian<std::uint32_t>(data);
        break;
    case 8:
        nanoseconds = std::int64_t(ReadBigEndian<std::uint64_t>(data) >> 34);
        seconds = std::int64_t(ReadBigEndian<std::uint64_t>(data) & 0x3'ffff'ffff);
        break;
    case 12:
        nanoseconds = ReadBigEndian<std::uint32_t>(data);
        // The signed cast brings back the negative seconds of times before 1970.
        seconds = std::int64_t(ReadBigEndian<std::uint64_t>(data + 4));
        break;
    default:
        throw msgpack::type_error();
    }
    // Must precede the multiplication below, which arbitrary 64-bit seconds would overflow. The
    // 30-bit field of the 8-byte form can also exceed a full second.
    if (seconds < FirstSecond || seconds > LastSecond || nanoseconds >= 1'000'000'000)
        throw KVSSerializerException("Time out of range");

    // Parts of a tick are cut off: 250 nanoseconds become 2 ticks.
    const std::int64_t ticks =
        (seconds - FirstSecond) * Engine::DateTime::TicksPerSecond + nanoseconds / NanosecondsPerTick;
    value = Engine::DateTime(ticks, Engine::DateTime::Kind::Utc);
}

void ReadField(const msgpack::object& field, KVSDictionary& dictionary)
{
    if (field.is_nil())
        return;
    if (field.type != msgpack::type::MAP)
        throw msgpack::type_error();
    // Of duplicate keys the last value wins, at the place of the first.
    for (const msgpack::object_kv& pair : std::span(field.via.map.ptr, field.via.map.size))
        dictionary.Put(pair.key.as<std::string_view>(), ReadValue(pair.val));
}

void ReadField(const msgpack::object& field, KVSList& list)
{
    if (field.is_nil())
        return;
    for (const msgpack::object& value : Elements(field))
        list.Add(ReadValue(value));
}

// Without a field the object keeps its default; further fields are of no concern.
template<class T>
void ReadObject(const msgpack::object& item, T& object)
{
    if (const auto fields = Elements(item); !fields.empty())
        ReadField(fields.front(), object);
}

template<class T>
void ReadObject(const msgpack::object& item, std::shared_ptr<T>& object)
{
    // Created even if the item has no fields, so that a stored pointer is never null.
    object = std::make_shared<T>();
    ReadObject(item, *object);
}

template<class T>
KVSValue ReadAlternative(const msgpack::object& item)
{
    T value{};
    ReadObject(item, value);
    return value;
}

template<std::size_t... TypeKeys>
KVSValue ReadKind(std::uint64_t typeKey, const msgpack::object& item, std::index_sequence<TypeKeys...>)
{
    // One reader for each alternative, in variant order, so that the type key serves directly as
    // the index.
    static constexpr KVSValue (*Readers[])(const msgpack::object&) = {
        ReadAlternative<std::variant_alternative_t<TypeKeys, KVSValue>>...};
    // An unknown kind loads as no value instead of failing the whole save. Its content is not
    // kept: encoding the dictionary again writes nil there.
    return typeKey < std::size(Readers) ? Readers[typeKey](item) : std::monostate();
}

KVSValue ReadValue(const msgpack::object& item)
{
    if (item.is_nil())
        return std::monostate();
    const auto pair = Elements(item);
    if (pair.size() != 2)
        throw KVSSerializerException("Invalid Union data was detected. Type:global::Tavelu.Core.KVS.Data.IKVSValue");
    if (pair[1].is_nil())
        return std::monostate();
    constexpr std::size_t KindCount = std::variant_size_v<KVSValue> - 1; // All but the one for no value.
    // A negative type key wraps to a huge number and so counts as unknown as well.
    return ReadKind(std::uint64_t(pair[0].as<std::int32_t>()), pair[1], std::make_index_sequence<KindCount>());
}

} // namespace

std::vector<std::uint8_t> KVSSerializer::Serialize(const KVSDictionary& dictionary)
{
    Encoder encoder;
    encoder.Write(dictionary);
    return CompressBlocks(encoder.Take());
}

KVSDictionary KVSSerializer::Deserialize(std::span<const std::uint8_t> bytes)
try
{
    const std::vector<std::uint8_t> plain = DecompressBlocks(bytes);
    KVSDictionary dictionary;
    if (const auto parsed = ParseMessagePack(plain); !parsed->is_nil())
        ReadObject(*parsed, dictionary);
    // Filling the dictionary has marked it and its nested objects as modified. Without this,
    // KVSChunk would encode freshly loaded data again instead of returning its loaded bytes.
    dictionary.SetIsModified(false);
    return dictionary;
}
catch (const std::bad_cast&)
{
    // The type_error of MessagePack is a std::bad_cast.
    throw KVSSerializerException("Unexpected kind of MessagePack data");
}
catch (const std::invalid_argument& error)
{
    // Comes from Decimal when the stored text is no number that it accepts.
    throw KVSSerializerException(error.what());
}

} // namespace Core
