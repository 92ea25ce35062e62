#include "tests/support/Allocations.h"

#include <cstdlib>
#include <new>

namespace
{
constinit thread_local std::size_t s_count = 0;
} // namespace

std::size_t CountAllocations()
{
    return s_count;
}

#if __has_feature(thread_sanitizer)
// That runtime has these operators to itself, and calls this function whenever it has given memory.
extern "C" void __sanitizer_malloc_hook(const volatile void*, std::size_t)
{
    ++s_count;
}
#else
void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    ++s_count;
    return std::malloc(size);
}

void* operator new(std::size_t size)
{
    if (void* memory = operator new(size, std::nothrow))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept
{
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}
#endif
