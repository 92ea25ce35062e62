#pragma once

#include <functional>

namespace Tests
{

// Runs an action on a thread, and in processes forked from there, for which no file system can exchange two files.
void WithoutFileExchange(const std::function<void()>& action);

} // namespace Tests
