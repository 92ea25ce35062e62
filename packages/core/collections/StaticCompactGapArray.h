#pragma once

#include "engine/objects/Archive.h"

#include <algorithm>
#include <cstdint>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Core
{

// A run of neighbouring indices, whose items stand together.
struct StaticCompactArraySpan
{
    std::int32_t Start = 0;
    std::int32_t Count = 0;
    std::int32_t BufferIndex = 0; // Where the first item stands.

    bool operator==(const StaticCompactArraySpan&) const = default;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("Start", Start);
        archive.Field("Count", Count);
        archive.Field("BufferIndex", BufferIndex);
    }
};

// A table over a large range of indices of which few are used, and those in runs, such as character codes. It is filled
// once, by an asset or a PopulatorScope, and read from then on: a binary search over the runs, nothing for each item.
template<class T>
class StaticCompactGapArray
{
public:
    // Collects items by ascending index and replaces the table's content when it ends.
    class PopulatorScope
    {
    public:
        explicit PopulatorScope(StaticCompactGapArray& table) : m_table(table) {}
        ~PopulatorScope() { m_table = std::move(m_content); }
        PopulatorScope(const PopulatorScope&) = delete;
        PopulatorScope& operator=(const PopulatorScope&) = delete;

        void AddItem(std::int32_t index, T item)
        {
            std::vector<StaticCompactArraySpan>& spans = m_content.m_arraySpans;
            if (spans.empty() || spans.back().Start + spans.back().Count != index)
                spans.push_back({index, 0, std::int32_t(m_content.m_array.size())});
            ++spans.back().Count;
            m_content.m_array.push_back(std::move(item));
        }

    private:
        StaticCompactGapArray& m_table;
        StaticCompactGapArray m_content;
    };

    // Null for an index without an item.
    const T* TryGetValue(std::int32_t index) const
    {
        const auto next = std::ranges::upper_bound(m_arraySpans, index, {}, &StaticCompactArraySpan::Start);
        if (next == m_arraySpans.begin())
            return nullptr;
        const StaticCompactArraySpan& span = *std::prev(next);
        const std::int64_t offset = std::int64_t(index) - span.Start;
        return offset < span.Count ? &m_array[std::size_t(span.BufferIndex + offset)] : nullptr;
    }

    const T& operator[](std::int32_t index) const
    {
        if (const T* item = TryGetValue(index))
            return *item;
        throw std::out_of_range("Index was outside the bounds of the array");
    }

    // What an asset stores: the runs by ascending start, and the items of all runs back to back.
    std::vector<StaticCompactArraySpan> m_arraySpans;
    std::vector<T> m_array;

    void Visit(Engine::Archive& archive)
    {
        archive.Field("m_arraySpans", m_arraySpans);
        archive.Field("m_array", m_array);
        if (archive.IsReading() && !std::ranges::all_of(m_arraySpans, [this](const auto& span) { return Holds(span); }))
            archive.Fail("a span reaches beyond the items");
    }

private:
    bool Holds(const StaticCompactArraySpan& span) const
    {
        return span.BufferIndex >= 0 && span.Count >= 0 &&
               std::uint64_t(span.BufferIndex) + std::uint64_t(span.Count) <= m_array.size();
    }
};

} // namespace Core
