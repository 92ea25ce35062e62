#pragma once

#include <cstddef>

// The allocations with `new` that this thread has made, in programs that link tests_support.
std::size_t CountAllocations();
