#pragma once

#include <mutex>

// With these, the compiler checks who may touch what, in libraries with the option -Wthread-safety:
//
//     Sockets::Mutex m_mutex;
//     int m_count __attribute__((guarded_by(m_mutex))) = 0;
//     void Count() __attribute__((requires_capability(m_mutex)));
//
//     const Sockets::Lock lock(m_mutex);
//     Count();
namespace Sockets
{

class __attribute__((capability("mutex"))) Mutex
{
public:
    void Acquire() __attribute__((acquire_capability())) { m_mutex.lock(); }
    void Release() __attribute__((release_capability())) { m_mutex.unlock(); }

private:
    std::mutex m_mutex;
};

class __attribute__((scoped_lockable)) Lock
{
public:
    explicit Lock(Mutex& mutex) __attribute__((acquire_capability(mutex))) : m_mutex(mutex) { m_mutex.Acquire(); }
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;
    ~Lock() __attribute__((release_capability())) { m_mutex.Release(); }

private:
    Mutex& m_mutex;
};

// Stands for a thread that has some things to itself. Whatever runs there says so first.
class __attribute__((capability("role"))) ThreadRole
{
public:
    void Assume() const __attribute__((assert_capability(this))) {}
};

} // namespace Sockets
