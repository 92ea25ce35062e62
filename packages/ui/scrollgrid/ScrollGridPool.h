#pragma once

#include "packages/core/gameobjectpool/ObjectPoolManager.h"

#include <algorithm>
#include <span>
#include <vector>

namespace UI
{

// What a ScrollGridPool asks of a grid.
template<class T>
class IScrollGridPoolHandler
{
public:
    virtual ~IScrollGridPoolHandler() = default;

    virtual T& ObjectTemplate(int index) = 0;
    // Puts an object into its place and fills it.
    virtual void UpdateObject(T& object, int index, bool isReused) = 0;
    virtual void RepositionObject(T& object, int index) = 0;
    virtual void HideObjects(std::span<T* const> objects) = 0;
};

// The scene objects of a grid: one for each index within a live range. Those that leave the range serve for others that
// come, and wait out of sight as long as there are none.
template<class T>
class ScrollGridPool
{
public:
    ScrollGridPool(Engine::Transform& parent, IScrollGridPoolHandler<T>& handler) : m_parent(parent), m_handler(handler)
    {
    }

    int FirstVisibleIdx() const { return m_first; }
    int LastVisibleIdx() const { return m_first + int(m_live.size()) - 1; }
    // None outside of the range.
    T* GetVisibleObjectAtIndex(int index) const
    {
        return index >= m_first && index <= LastVisibleIdx() ? m_live[std::size_t(index - m_first)].m_object.Get()
                                                             : nullptr;
    }

    void UpdateVisibleObjects(int first, int last, bool reposition)
    {
        const auto count = std::size_t(std::max(last - first + 1, 0));
        m_next.clear();
        m_next.resize(count);
        m_hidden.clear();
        for (std::size_t i = 0; i < m_live.size(); ++i)
        {
            const int index = m_first + int(i);
            if (index >= first && index <= last)
                m_next[std::size_t(index - first)] = m_live[i];
            else
                Release(m_live[i]);
        }
        std::swap(m_live, m_next);
        m_first = first;

        // Those that are filled may ask for each other, or change the grid.
        for (std::size_t i = 0; i < std::min(count, m_live.size()); ++i)
        {
            if (!m_live[i].m_object)
                Fill(i);
            else if (reposition)
                m_handler.RepositionObject(*m_live[i].m_object, first + int(i));
        }
        m_handler.HideObjects(m_hidden);
    }

    // Takes all out of sight.
    void Reset() { UpdateVisibleObjects(0, -1, false); }

    void DespawnAllObjects()
    {
        for (const Entry& entry : m_live)
            SpareOf(entry.m_template).push_back(entry.m_object);
        m_live.clear();
        if (Core::ObjectPoolManager::Exists())
            for (const Spare& spare : m_spare)
                for (const Engine::Ref<T>& object : spare.m_objects)
                    if (object)
                        Core::ObjectPoolManager::Instance()->DespawnPoolable(*object);
        m_spare.clear();
    }

private:
    struct Entry
    {
        Engine::Ref<T> m_object;
        Engine::Ref<T> m_template;
    };
    struct Spare
    {
        Engine::Ref<T> m_template;
        std::vector<Engine::Ref<T>> m_objects;
    };

    std::vector<Engine::Ref<T>>& SpareOf(const Engine::Ref<T>& original)
    {
        const auto found = std::ranges::find(m_spare, original, &Spare::m_template);
        return found != m_spare.end() ? found->m_objects : m_spare.emplace_back(Spare{original, {}}).m_objects;
    }

    void Release(const Entry& entry)
    {
        if (!entry.m_object)
            return;
        SpareOf(entry.m_template).push_back(entry.m_object);
        m_hidden.push_back(entry.m_object.Get());
    }

    void Fill(std::size_t place)
    {
        T& original = m_handler.ObjectTemplate(m_first + int(place));
        std::vector<Engine::Ref<T>>& spare = SpareOf(&original);
        T* object = nullptr;
        while (!spare.empty() && !object)
        {
            object = spare.back().Get();
            spare.pop_back();
        }
        const bool isReused = object != nullptr;
        if (isReused)
            std::erase(m_hidden, object);
        else
            object = Core::ObjectPoolManager::Instance()->SpawnPoolable(original, &m_parent);
        if (!object)
            return; // Its pool is closed, which the pool has told.
        m_live[place] = {object, &original};
        m_handler.UpdateObject(*object, m_first + int(place), isReused);
    }

    Engine::Transform& m_parent;
    IScrollGridPoolHandler<T>& m_handler;
    int m_first = 0;
    std::vector<Entry> m_live;
    std::vector<Spare> m_spare;
    std::vector<Entry> m_next; // These two are reused in every update.
    std::vector<T*> m_hidden;
};

} // namespace UI
