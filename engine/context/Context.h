#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine
{

// Everything that one running application keeps. Many applications live in one process, side by side; on each
// thread at most one is current, and whatever the code calls static or process-wide belongs to that one:
//
//     inline const ApplicationState<ScreenSettings> s_screen;    // at namespace scope
//     s_screen->m_width = 720;                                   // the current application's own
//
// State is made at its first use and destroyed with the application, the latest made first.
class Context
{
public:
    Context();
    ~Context();
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    // The context that the calling thread works for. Without one, asking is an error.
    static Context& Current();
    static Context* CurrentOrNull() { return s_current; }

    // Makes a context current on this thread until the scope ends. Scopes nest.
    class Scope
    {
    public:
        explicit Scope(Context& context) : m_previous(s_current) { s_current = &context; }
        ~Scope() { s_current = m_previous; }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Context* m_previous;
    };

    // Destroys all state now, the latest made first.
    void Clear();

private:
    template<class T>
    friend class ApplicationState;

    struct Slot
    {
        std::atomic<void*> m_value = nullptr;
        void (*m_destroy)(void*) = nullptr;
    };

    static std::size_t ReserveSlot();

    static constinit thread_local Context* s_current;

    std::size_t m_slotCount;
    std::unique_ptr<Slot[]> m_slots;
    std::vector<Slot*> m_made;
    std::recursive_mutex m_making; // A worker may be the first to ask; making one state may need another.
};

// One value of T for each application. Declared at namespace scope or as a static member, never inside a function:
// an application has room for the state declared before it was made.
template<class T>
class ApplicationState
{
public:
    ApplicationState() : m_slot(Context::ReserveSlot()) {}
    ApplicationState(const ApplicationState&) = delete;
    ApplicationState& operator=(const ApplicationState&) = delete;

    T& operator*() const
    {
        Context& context = Context::Current();
        void* value = context.m_slots[m_slot].m_value.load(std::memory_order_acquire);
        return value ? *static_cast<T*>(value) : Make(context);
    }
    T* operator->() const { return &**this; }

    // The value if it was made already.
    T* Find() const
    {
        return static_cast<T*>(Context::Current().m_slots[m_slot].m_value.load(std::memory_order_acquire));
    }

private:
    T& Make(Context& context) const
    {
        std::scoped_lock lock(context.m_making);
        Context::Slot& slot = context.m_slots[m_slot];
        if (void* value = slot.m_value.load(std::memory_order_relaxed))
            return *static_cast<T*>(value);

        auto value = std::make_unique<T>();
        slot.m_destroy = [](void* made) { delete static_cast<T*>(made); };
        context.m_made.push_back(&slot);
        slot.m_value.store(value.get(), std::memory_order_release);
        return *value.release();
    }

    std::size_t m_slot;
};

} // namespace Engine
