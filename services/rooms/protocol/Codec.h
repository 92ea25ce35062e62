#pragma once

#include "services/rooms/protocol/Room.h"

#include <bit>
#include <concepts>
#include <cstring>
#include <span>
#include <string_view>
#include <type_traits>

// Writes and reads records by their `Fields`. Counts and sizes take 32 bits.
namespace Rooms
{

static_assert(std::endian::native == std::endian::little);

template<class T>
concept Scalar = std::is_arithmetic_v<T> || std::is_enum_v<T>;

template<class T>
concept Record = requires(T& value)
{
    T::Fields(value);
};

class Encoder
{
public:
    explicit Encoder(Bytes& bytes) : m_bytes(bytes) {}

    void Write(Scalar auto value) { Append(&value, sizeof(value)); }
    void Write(Milliseconds value) { Write(value.count()); }
    void Write(std::string_view value) { WriteBlock(value.data(), value.size()); }
    void Write(std::span<const std::byte> value) { WriteBlock(value.data(), value.size()); }
    void Write(const Bytes& value) { WriteBlock(value.data(), value.size()); }

    template<class T>
    void Write(const std::optional<T>& value)
    {
        Write(value.has_value());
        if (value)
            Write(*value);
    }

    template<class... Alternatives>
    void Write(const std::variant<Alternatives...>& value)
    {
        Write(std::uint8_t(value.index()));
        std::visit([&](const auto& alternative) { Write(alternative); }, value);
    }

    template<class T>
    void Write(const std::vector<T>& values)
    {
        Write(std::uint32_t(values.size()));
        for (const T& value : values)
            Write(value);
    }

    template<class Key, class Value, class Compare>
    void Write(const std::map<Key, Value, Compare>& values)
    {
        Write(std::uint32_t(values.size()));
        for (const auto& [key, value] : values)
        {
            Write(key);
            Write(value);
        }
    }

    void Write(const Record auto& record)
    {
        std::apply([&](const auto&... field) { (Write(field), ...); }, record.Fields(record));
    }

private:
    void WriteBlock(const void* data, std::size_t size)
    {
        Write(std::uint32_t(size));
        Append(data, size);
    }

    void Append(const void* data, std::size_t size)
    {
        const std::size_t start = m_bytes.size();
        m_bytes.resize(start + size);
        if (size > 0)
            std::memcpy(m_bytes.data() + start, data, size);
    }

    Bytes& m_bytes;
};

// After the first fault everything reads as its default; whether there was one is asked once, at the end.
class Decoder
{
public:
    explicit Decoder(std::span<const std::byte> bytes) : m_rest(bytes) {}

    // Everything was read, without a fault.
    bool IsComplete() const { return m_isSound && m_rest.empty(); }

    void Read(Scalar auto& value)
    {
        const std::span<const std::byte> bytes = Take(sizeof(value));
        if (!bytes.empty())
            std::memcpy(&value, bytes.data(), bytes.size());
    }

    void Read(bool& value)
    {
        std::uint8_t byte = 0;
        Read(byte);
        m_isSound &= byte <= 1;
        value = byte == 1;
    }

    void Read(Milliseconds& value)
    {
        std::int32_t count = 0;
        Read(count);
        value = Milliseconds(count);
    }

    void Read(std::span<const std::byte>& value)
    {
        std::uint32_t size = 0;
        Read(size);
        value = Take(size);
    }

    void Read(std::string_view& value)
    {
        std::span<const std::byte> bytes;
        Read(bytes);
        value = {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }

    void Read(std::string& value)
    {
        std::string_view text;
        Read(text);
        value = text;
    }

    void Read(Bytes& value)
    {
        std::span<const std::byte> bytes;
        Read(bytes);
        value.assign(bytes.begin(), bytes.end());
    }

    template<class T>
    void Read(std::optional<T>& value)
    {
        bool exists = false;
        Read(exists);
        if (exists)
            Read(value.emplace());
    }

    template<class... Alternatives>
    void Read(std::variant<Alternatives...>& value)
    {
        std::uint8_t index = 0;
        Read(index);
        m_isSound &= index < sizeof...(Alternatives);
        std::uint8_t candidate = 0;
        ((candidate++ == index ? Read(value.template emplace<Alternatives>()) : void()), ...);
    }

    template<class T>
    void Read(std::vector<T>& values)
    {
        for (std::uint32_t count = ReadCount(); count > 0 && m_isSound; --count)
            Read(values.emplace_back());
    }

    template<class Key, class Value, class Compare>
    void Read(std::map<Key, Value, Compare>& values)
    {
        for (std::uint32_t count = ReadCount(); count > 0 && m_isSound; --count)
        {
            Key key{};
            Read(key);
            const auto [entry, isNew] = values.try_emplace(std::move(key));
            m_isSound &= isNew;
            Read(entry->second);
        }
    }

    void Read(Record auto& record)
    {
        std::apply([&](auto&... field) { (Read(field), ...); }, record.Fields(record));
    }

private:
    std::uint32_t ReadCount()
    {
        std::uint32_t count = 0;
        Read(count);
        m_isSound &= count <= MaxEntries;
        return count;
    }

    std::span<const std::byte> Take(std::size_t size)
    {
        m_isSound &= size <= m_rest.size();
        if (!m_isSound)
            return {};
        const std::span<const std::byte> taken = m_rest.first(size);
        m_rest = m_rest.subspan(size);
        return taken;
    }

    std::span<const std::byte> m_rest;
    bool m_isSound = true;
};

} // namespace Rooms
