#pragma once

#include "engine/collections/InsertionSort.h"
#include "engine/random/Random.h"

#include <algorithm>
#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

// What lists need beyond the standard library. The fast removals move the last element into the gap: they cost the
// same however long the list is, and change its order. Random picks and shuffles draw from the application's Random.
namespace Core::ListUtils
{

// The first element, or a default one when the list is empty.
template<class T>
T First(const std::vector<T>& list)
{
    return list.empty() ? T() : list.front();
}

// The element `countBack` places before the last, or a default one when there are not so many.
template<class T>
T Last(const std::vector<T>& list, std::size_t countBack = 0)
{
    return countBack < list.size() ? list[list.size() - 1 - countBack] : T();
}

template<class T>
T PopLast(std::vector<T>& list)
{
    T last = std::move(list.at(list.size() - 1));
    list.pop_back();
    return last;
}

template<class T>
void AddIfNotExist(std::vector<T>& list, const std::type_identity_t<T>& item)
{
    if (std::ranges::find(list, item) == list.end())
        list.push_back(item);
}

// Makes room ahead, so that growing often stays cheap, as push_back does and reserve does not.
template<class List>
void EnsureCapacity(List& list, std::size_t minCapacity)
{
    if (list.capacity() < minCapacity)
        list.reserve(std::max({list.capacity() * 2, std::size_t(4), minCapacity}));
}

template<class T>
void FastEraseAt(std::vector<T>& list, std::size_t index)
{
    T& gap = list.at(index);
    if (&gap != &list.back())
        gap = std::move(list.back());
    list.pop_back();
}

// Removes the first element equal to the item; false when there is none.
template<class T>
bool FastErase(std::vector<T>& list, const std::type_identity_t<T>& item)
{
    const auto found = std::ranges::find(list, item);
    if (found == list.end())
        return false;
    FastEraseAt(list, std::size_t(found - list.begin()));
    return true;
}

// A walk from the last element to the first that removes on the way:
//
//     for (FastRemoveScope walk(balls); Ball* ball = walk.GetNext();)
//         if (ball->HasLanded())
//             walk.RemoveCurrent();
//
// Until the scope ends the list keeps its length and must not be changed otherwise.
template<class T>
class FastRemoveScope
{
public:
    explicit FastRemoveScope(std::vector<T>& list) : m_list(list), m_index(list.size()), m_finalCount(list.size()) {}
    ~FastRemoveScope() { m_list.erase(m_list.begin() + std::ptrdiff_t(m_finalCount), m_list.end()); }
    FastRemoveScope(const FastRemoveScope&) = delete;
    FastRemoveScope& operator=(const FastRemoveScope&) = delete;

    // Null after the first element.
    T* GetNext() { return m_index == 0 ? nullptr : &m_list[--m_index]; }

    // At most once for each element; its pointer means another element from then on.
    void RemoveCurrent()
    {
        if (--m_finalCount != m_index)
            m_list[m_index] = std::move(m_list[m_finalCount]);
    }

private:
    std::vector<T>& m_list;
    std::size_t m_index;
    std::size_t m_finalCount;
};

template<class T, class Match>
void FastRemoveAll(std::vector<T>& list, Match match)
{
    for (FastRemoveScope walk(list); const T* item = walk.GetNext();)
    {
        if (match(*item))
            walk.RemoveCurrent();
    }
}

// For FastRemoveAll and the like: whether an element is in that list or set.
template<class Items>
auto IsAmong(const Items& items)
{
    return [&items](const auto& item)
    {
        if constexpr (requires { items.contains(item); })
            return items.contains(item);
        else
            return std::ranges::find(items, item) != std::ranges::end(items);
    };
}

// Removes the elements that are in that list or set.
template<class T, class Items>
void Exclude(std::vector<T>& list, const Items& exclusionList)
{
    std::erase_if(list, IsAmong(exclusionList));
}
template<class T, class Items>
void FastExclude(std::vector<T>& list, const Items& exclusionList)
{
    FastRemoveAll(list, IsAmong(exclusionList));
}

using Engine::InsertionSort;

template<class T>
void Shuffle(std::vector<T>& list)
{
    Engine::Random& random = Engine::Random::Current();
    for (std::size_t count = list.size(); count > 1; --count)
        std::swap(list[std::size_t(random.Range(0, int(count)))], list[count - 1]);
}

// Draws n elements in random order to the front; the others follow in no particular order.
template<class T>
void ShuffleForN(std::vector<T>& list, int n)
{
    Engine::Random& random = Engine::Random::Current();
    const int count = int(list.size());
    for (int i = 0; i < std::min(n, count); ++i)
        std::swap(list[std::size_t(i)], list[std::size_t(random.Range(i, count))]);
}

// Any of the elements from `startIndex` on, or a default one when there are none.
template<class T>
T RandomItem(const std::vector<T>& list, std::size_t startIndex = 0)
{
    if (startIndex >= list.size())
        return T();
    return list[std::size_t(Engine::Random::Current().Range(int(startIndex), int(list.size())))];
}

template<class T>
T RandomAndRemove(std::vector<T>& list)
{
    if (list.empty())
        return T();
    std::swap(list[std::size_t(Engine::Random::Current().Range(0, int(list.size())))], list.back());
    return PopLast(list);
}

} // namespace Core::ListUtils
