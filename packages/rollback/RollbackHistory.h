#pragma once

#include "packages/rollback/RollbackFrame.h"

namespace Rollback
{

// The frames that a rollback can reach, without gaps, from the oldest to the newest. They are stored in a ring, but an
// index counts all frames that were ever added: it goes from Start to End, and means the same frame for ever.
class RollbackHistory
{
public:
    explicit RollbackHistory(const RollbackConfig& config);

    int Start() const { return m_start; }
    int End() const { return m_end; }
    int Capacity() const { return int(m_frames.size()); }
    bool IsEmpty() const { return m_start == m_end; }
    bool IsFull() const { return m_end - m_start == Capacity(); }

    RollbackFrame& operator[](int index) { return m_frames[std::size_t(index) % m_frames.size()]; }
    const RollbackFrame& operator[](int index) const { return m_frames[std::size_t(index) % m_frames.size()]; }

    // The index of a stored frame, by its number.
    int IndexOf(Frame frameNumber) const { return m_end - 1 - int(GetLastFrame()->m_frameNumber - frameNumber); }

    // Null in an empty history.
    RollbackFrame* GetFirstFrame() { return IsEmpty() ? nullptr : &(*this)[m_start]; }
    RollbackFrame* GetLastFrame() { return IsEmpty() ? nullptr : &(*this)[m_end - 1]; }
    const RollbackFrame* GetFirstFrame() const { return IsEmpty() ? nullptr : &(*this)[m_start]; }
    const RollbackFrame* GetLastFrame() const { return IsEmpty() ? nullptr : &(*this)[m_end - 1]; }

    // The object still holds an older frame, which the caller has to overwrite. Null when the history is full.
    RollbackFrame* TryAddNewFrame();

    // Drops the confirmed frames, which no late input can change any more, but never the newest. Returns the old Start.
    int PruneConfirmedFrames();

    // The frames follow each other, and the newest one has the current sub-step.
    bool IsGapless() const;

    void Serialise(Rollback::ByteWriter& writer) const;
    void Deserialise(Rollback::ByteReader& reader);

    template<class History, class Element>
    struct BasicIterator
    {
        using value_type = RollbackFrame;
        using difference_type = std::ptrdiff_t;

        Element& operator*() const { return (*m_history)[m_index]; }
        BasicIterator& operator++()
        {
            ++m_index;
            return *this;
        }
        BasicIterator operator++(int) { return {m_history, m_index++}; }
        bool operator==(const BasicIterator&) const = default;

        History* m_history = nullptr;
        int m_index = 0;
    };
    using Iterator = BasicIterator<RollbackHistory, RollbackFrame>;
    using ConstIterator = BasicIterator<const RollbackHistory, const RollbackFrame>;
    Iterator begin() { return {this, m_start}; }
    Iterator end() { return {this, m_end}; }
    ConstIterator begin() const { return {this, m_start}; }
    ConstIterator end() const { return {this, m_end}; }

    SubFrame m_currentSubstepFrame{0}; // The last sub-step simulated.

private:
    std::vector<RollbackFrame> m_frames;
    int m_start = 0;
    int m_end = 0;
    Substeps m_substeps;
    std::uint32_t m_validInputMask;
};

} // namespace Rollback
