#pragma once

#include "packages/rollback/replay/ReplayFormat.h"

#include <span>

namespace Core
{
class KVSDictionary;
} // namespace Core

namespace Rollback
{

// The offset of a full state in the stream.
struct ReplayLookup
{
    Frame m_frameNumber;
    std::int32_t m_offset;
};

class IReplayStreamWriter
{
public:
    virtual ~IReplayStreamWriter() = default;

    virtual Frame FullStateInterval() const = 0;
    virtual void SetReplayConfig(const ReplayConfig& config) = 0;

    // A session begins a new recording, from its oldest frame on.
    virtual void OnSessionStarted(Frame frameNumber) = 0;
    virtual void OnSessionEnded() = 0;

    // One call a frame. The record is empty for a frame in which nothing changed.
    virtual void WriteFrame(Frame frameNumber, bool isFullState, std::span<const std::uint8_t> record) = 0;
};

class IReplayStreamReader
{
public:
    virtual ~IReplayStreamReader() = default;

    virtual const ReplayConfig& Config() const = 0;
    virtual const Core::KVSDictionary* Metadata() const = 0; // Null for a stream without.
    virtual Frame FirstFrameNumber() const = 0;
    virtual Frame LastFrameNumber() const = 0;
    virtual std::vector<ReplayLookup> GetLookupTable() const = 0;

    virtual int ReadPosition() const = 0;
    virtual void Seek(int offset) = 0;
    virtual bool HasMoreToRead() const = 0;

    // Reads as many bytes as there are, up to the size of the span, and returns how many.
    virtual std::size_t ReadBytes(std::span<std::uint8_t> bytes) = 0;

    // These fail with a std::overflow_error when there is less to read.
    void ReadAll(std::span<std::uint8_t> bytes);
    template<Rollback::ByteValue T>
    T Read()
    {
        std::uint8_t bytes[sizeof(T)];
        ReadAll(bytes);
        return Rollback::ByteReader(bytes).Read<T>();
    }
};

} // namespace Rollback
