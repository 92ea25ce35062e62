#pragma once

#include "engine/async/Task.h"

#include <exception>

namespace Flow
{

// The error with which a step ends, or none, for whoever has to do more in any case. The step itself may fail before it
// gives a task.
template<class F>
Engine::Task<std::exception_ptr> Try(F step)
{
    try
    {
        co_await step();
    }
    catch (...)
    {
        co_return std::current_exception();
    }
    co_return nullptr;
}

inline void RethrowIf(const std::exception_ptr& error)
{
    if (error)
        std::rethrow_exception(error);
}

} // namespace Flow
