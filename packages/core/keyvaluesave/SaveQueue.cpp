/*
 * Keeps at most one content waiting and writes it under m_writing, so that writes never overlap.
 * Each Write starts a worker task, but a task may find that another, or Storage(), has already
 * taken the content. Where both locks are held, m_writing is taken first.
 */
#include "packages/core/keyvaluesave/SaveQueue.h"

#include "engine/async/Workers.h"

namespace Core
{

void SaveQueue::Write(KeyValueSaveWriter content)
{
    {
        const std::scoped_lock lock(m_mutex);
        m_waiting = std::move(content);
        m_isWriting = true;
    }
    // The task shares ownership, so the queue outlives it; the queue itself must be held by a
    // shared_ptr.
    Engine::Workers::Current().Start([self = shared_from_this()] { self->WriteWaiting(); });
}

// Whoever comes first writes what waits: a worker, or the main thread when it can't wait any longer.
void SaveQueue::WriteWaiting()
{
    const std::scoped_lock writing(m_writing);
    std::optional<KeyValueSaveWriter> content;
    {
        const std::scoped_lock lock(m_mutex);
        content.swap(m_waiting);
    }
    if (!content)
        return;
    std::exception_ptr error;
    try
    {
        // Without m_mutex, so that Write and IsWriting needn't wait for the storage.
        m_storage->Write(*content);
    }
    catch (...)
    {
        error = std::current_exception();
    }
    const std::scoped_lock lock(m_mutex);
    // Still true if another content came during the write.
    m_isWriting = m_waiting.has_value();
    m_hasFailed = error != nullptr;
    m_error = std::move(error);
}

IKeyValueSaveFileStream& SaveQueue::Storage()
{
    WriteWaiting();
    return *m_storage;
}

bool SaveQueue::IsWriting() const
{
    const std::scoped_lock lock(m_mutex);
    return m_isWriting;
}

bool SaveQueue::HasFailed() const
{
    const std::scoped_lock lock(m_mutex);
    return m_hasFailed;
}

std::exception_ptr SaveQueue::TakeError()
{
    const std::scoped_lock lock(m_mutex);
    return std::exchange(m_error, nullptr);
}

} // namespace Core
