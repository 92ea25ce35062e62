#pragma once

#include "packages/rollback/ByteReader.h"
#include "packages/rollback/ByteWriter.h"
#include "packages/rollback/CircularBuffer.h"

#include <stdexcept>

namespace Rollback
{

// What peers have sent for frames that this peer hasn't simulated yet, oldest first. It grows without a limit: peers
// that dropped different entries would desync.
template<class T>
class FrameQueue
{
public:
    struct Entry
    {
        Frame m_frameNumber;
        T m_value;
    };

    bool IsEmpty() const { return m_entries.IsEmpty(); }
    Entry& Front() { return m_entries.Front(); }
    Entry& Back() { return m_entries.Back(); }
    void PopFront() { m_entries.PopFront(); }
    void PopBack() { m_entries.PopBack(); }

    const Rollback::CircularBuffer<Entry>& Entries() const { return m_entries; }

    // The latest frame that an entry was ever accepted for. Callers must not push any for an earlier one.
    Frame LastFrameNumber() const { return m_lastFrameNumber; }
    void SetLastFrameNumber(Frame frameNumber) { m_lastFrameNumber = frameNumber; }

    void Push(Frame frameNumber, T value)
    {
        if (m_entries.IsFull())
            Grow();
        m_entries.PushBack({frameNumber, std::move(value)});
        m_lastFrameNumber = frameNumber;
    }

    // Leaves out entries for frames after `lastFrameNumber`.
    void Serialise(Rollback::ByteWriter& writer, Frame lastFrameNumber) const
    {
        std::uint8_t count = 0;
        while (count < m_entries.Size() && count < MostSerialised && m_entries[count].m_frameNumber <= lastFrameNumber)
            ++count;
        writer.Write(m_lastFrameNumber);
        writer.Write(count);
        for (std::size_t i = 0; i < count; ++i)
        {
            writer.Write(m_entries[i].m_frameNumber);
            m_entries[i].m_value.Serialise(writer);
        }
    }

    // Only into an empty queue. `makeValue()` makes the object that each value is read into. An entry for a frame
    // before `oldestFrameNumber` raises an exception.
    template<class Make>
    void Deserialise(Rollback::ByteReader& reader, Frame oldestFrameNumber, const Make& makeValue)
    {
        m_lastFrameNumber = reader.Read<Frame>();
        const std::size_t count = reader.Read<std::uint8_t>();
        if (m_lastFrameNumber.IsNone())
            throw std::out_of_range("Not a queue");
        for (Frame earliest = oldestFrameNumber; m_entries.Size() < count;)
        {
            Entry entry{reader.Read<Frame>(), makeValue()};
            if (entry.m_frameNumber < earliest)
                throw std::out_of_range("Queued for a frame that has passed");
            earliest = entry.m_frameNumber;
            entry.m_value.Deserialise(reader);
            if (m_entries.IsFull())
                Grow();
            m_entries.PushBack(std::move(entry));
        }
    }

private:
    static constexpr std::uint8_t MostSerialised = 255;

    void Grow()
    {
        std::vector<Entry> entries;
        for (; !m_entries.IsEmpty(); m_entries.PopFront())
            entries.push_back(std::move(m_entries.Front()));
        const int capacity = 2 * int(entries.size());
        m_entries = Rollback::CircularBuffer<Entry>(capacity, std::move(entries));
    }

    Rollback::CircularBuffer<Entry> m_entries{64};
    Frame m_lastFrameNumber{0};
};

} // namespace Rollback
