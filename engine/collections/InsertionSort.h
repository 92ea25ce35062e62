#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace Engine
{

// Stable and without allocation; for lists that are short or nearly in order.
template<class T, class Less = std::less<>>
void InsertionSort(std::vector<T>& list, Less less = {})
{
    for (std::size_t i = 1; i < list.size(); ++i)
    {
        T item = std::move(list[i]);
        std::size_t gap = i;
        for (; gap > 0 && less(item, list[gap - 1]); --gap)
            list[gap] = std::move(list[gap - 1]);
        list[gap] = std::move(item);
    }
}

} // namespace Engine
