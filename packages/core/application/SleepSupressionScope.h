#pragma once

namespace Core
{

// Keeps the device awake while at least one scope lives, or a Push has no Pop yet.
class SleepSupressionScope
{
public:
    SleepSupressionScope() { Push(); }
    ~SleepSupressionScope() { Pop(); }
    SleepSupressionScope(const SleepSupressionScope&) = delete;
    SleepSupressionScope& operator=(const SleepSupressionScope&) = delete;

    static void Push();
    static void Pop();
};

} // namespace Core
