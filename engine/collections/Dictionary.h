#pragma once

#include "engine/collections/HashIndex.h"
#include "engine/collections/TextHash.h"

#include <concepts>
#include <functional>
#include <initializer_list>
#include <memory>
#include <ranges>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

// Keys and values in the order in which the keys first came. Looking up is fast however many there are; removing moves
// what follows. Iterating gives pairs: `for (const auto& [key, value] : dictionary)`.
template<class K, class V>
class Dictionary
{
public:
    using key_type = K;
    using mapped_type = V;
    using value_type = std::pair<K, V>;
    using const_iterator = typename std::vector<value_type>::const_iterator;

    // How a key is asked for: texts by any kind of text.
    using Key = std::conditional_t<std::same_as<K, std::string>, std::string_view, const K&>;

    Dictionary() = default;
    Dictionary(std::initializer_list<value_type> entries)
    {
        for (const auto& [key, value] : entries)
            (*this)[key] = value;
    }
    Dictionary(Dictionary&&) noexcept = default;
    Dictionary& operator=(Dictionary&&) noexcept = default;
    Dictionary(const Dictionary& other)
        : m_entries(other.m_entries),
          m_index(other.m_index ? std::make_unique<HashIndex>(*other.m_index) : nullptr)
    {
    }
    Dictionary& operator=(const Dictionary& other) { return *this = Dictionary(other); }

    std::size_t Count() const { return m_entries.size(); }
    bool Empty() const { return m_entries.empty(); }
    const_iterator begin() const { return m_entries.begin(); }
    const_iterator end() const { return m_entries.end(); }
    auto Values() { return std::views::values(m_entries); }

    // The value, or null when the key is absent.
    const V* Find(Key key) const
    {
        const std::size_t position = PositionOf(key);
        return position == HashIndex::None ? nullptr : &m_entries[position].second;
    }
    V* Find(Key key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
    bool ContainsKey(Key key) const { return PositionOf(key) != HashIndex::None; }

    const V& At(Key key) const
    {
        if (const V* value = Find(key))
            return *value;
        throw std::out_of_range("The given key was not present in the dictionary");
    }

    // The value to read or replace; an absent key comes in with a default one.
    V& operator[](K key)
    {
        const std::size_t position = PositionOf(key);
        return position == HashIndex::None ? Append(std::move(key), V()) : m_entries[position].second;
    }

    // Only for keys that are not there yet.
    void Add(K key, V value)
    {
        if (ContainsKey(key))
            throw std::invalid_argument("An item with the same key has already been added");
        Append(std::move(key), std::move(value));
    }

    // False when the key is absent.
    bool Remove(Key key)
    {
        const std::size_t position = PositionOf(key);
        if (position == HashIndex::None)
            return false;
        m_entries.erase(m_entries.begin() + std::ptrdiff_t(position));
        BuildIndex();
        return true;
    }

    void Clear()
    {
        m_entries.clear();
        m_index.reset();
    }

    bool operator==(const Dictionary& other) const { return m_entries == other.m_entries; }

private:
    static constexpr std::size_t LongestWithoutIndex = 16;

    // Numbers hash to themselves; the product spreads them over the high bits.
    static std::size_t Hash(Key key)
    {
        if constexpr (std::same_as<K, std::string>)
            return HashText(key);
        return std::hash<std::remove_cvref_t<Key>>()(key) * 0x9E37'79B9'7F4A'7C15U >> 32;
    }

    std::size_t PositionOf(Key key) const
    {
        if (m_index)
            return m_index->Find(Hash(key), [&](std::size_t i) { return m_entries[i].first == key; });
        for (std::size_t i = 0; i < m_entries.size(); ++i)
        {
            if (m_entries[i].first == key)
                return i;
        }
        return HashIndex::None;
    }

    V& Append(K key, V value)
    {
        m_entries.emplace_back(std::move(key), std::move(value));
        if (m_index)
            m_index->Add(Hash(m_entries.back().first), m_entries.size() - 1);
        else if (m_entries.size() > LongestWithoutIndex)
            BuildIndex();
        return m_entries.back().second;
    }

    void BuildIndex()
    {
        m_index.reset();
        if (m_entries.size() <= LongestWithoutIndex)
            return;
        m_index = std::make_unique<HashIndex>();
        for (std::size_t i = 0; i < m_entries.size(); ++i)
            m_index->Add(Hash(m_entries[i].first), i);
    }

    std::vector<value_type> m_entries;
    std::unique_ptr<HashIndex> m_index;
};

} // namespace Engine
