#pragma once

#include "engine/context/Context.h"

#include <utility>
#include <vector>

namespace Core
{

// Spare lists of one element type, so that short-lived lists and stacks reuse their storage. The main thread's own.
template<class T>
class ListPool
{
public:
    static std::vector<T> Get()
    {
        std::vector<std::vector<T>>& spare = *s_spare;
        if (spare.empty())
            return {};
        std::vector<T> list = std::move(spare.back());
        spare.pop_back();
        return list;
    }

    static void Release(std::vector<T>&& list)
    {
        list.clear();
        s_spare->push_back(std::move(list));
    }

private:
    static inline const Engine::ApplicationState<std::vector<std::vector<T>>> s_spare;
};

// A pooled list for one block of code.
template<class T>
class ListPoolScope
{
public:
    ListPoolScope() : m_list(ListPool<T>::Get()) {}
    ~ListPoolScope() { ListPool<T>::Release(std::move(m_list)); }
    ListPoolScope(const ListPoolScope&) = delete;
    ListPoolScope& operator=(const ListPoolScope&) = delete;

    std::vector<T>& List() { return m_list; }

private:
    std::vector<T> m_list;
};

} // namespace Core
