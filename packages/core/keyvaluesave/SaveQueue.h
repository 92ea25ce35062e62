#pragma once

#include "packages/core/keyvaluesave/KeyValueSaveFileStream.h"

#include <exception>
#include <memory>
#include <mutex>
#include <optional>

namespace Core
{

// Writes a save to its storage on a worker, one content after the other. One that still waits when the next comes is
// never written: the next has all that it had.
class SaveQueue : public std::enable_shared_from_this<SaveQueue>
{
public:
    explicit SaveQueue(std::unique_ptr<IKeyValueSaveFileStream> storage) : m_storage(std::move(storage)) {}

    void Write(KeyValueSaveWriter content);

    // The storage, once everything is written, or has failed.
    IKeyValueSaveFileStream& Storage();

    // Whether anything waits to be written, or is being written.
    bool IsWriting() const;
    // Whether the last write that has ended failed.
    bool HasFailed() const;
    // Its error, once.
    std::exception_ptr TakeError();

private:
    void WriteWaiting();

    std::mutex m_writing; // Held by who writes.
    std::unique_ptr<IKeyValueSaveFileStream> m_storage;

    mutable std::mutex m_mutex; // Guards what follows.
    std::optional<KeyValueSaveWriter> m_waiting;
    bool m_isWriting = false;
    bool m_hasFailed = false;
    std::exception_ptr m_error;
};

} // namespace Core
