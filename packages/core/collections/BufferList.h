#pragma once

#include <cstring>
#include <memory>
#include <type_traits>
#include <vector>

namespace Core
{

// Leaves elements as their storage holds them, which is zero at first.
template<class T>
struct BufferAllocator
{
    static_assert(std::is_trivially_copyable_v<T>, "Storage can stand for plain records only");
    using value_type = T;

    BufferAllocator() = default;
    template<class Other>
    BufferAllocator(const BufferAllocator<Other>&)
    {
    }

    T* allocate(std::size_t count)
    {
        T* storage = std::allocator<T>().allocate(count);
        std::memset(static_cast<void*>(storage), 0, count * sizeof(T));
        return storage;
    }
    void deallocate(T* storage, std::size_t count) { std::allocator<T>().deallocate(storage, count); }

    void construct(T*) {}
    template<class... Arguments>
    void construct(T* element, Arguments&&... arguments)
    {
        std::construct_at(element, std::forward<Arguments>(arguments)...);
    }
    void destroy(T*) {}

    bool operator==(const BufferAllocator&) const = default;
};

// A list for bulk writers: `resize` costs nothing for each element, and the caller fills `data()` by position. An
// element that comes into range is zero, or what stood there before the list was last shortened.
template<class T>
using BufferList = std::vector<T, BufferAllocator<T>>;

} // namespace Core
