#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace Rollback
{

// A count of frames or of sub-frames, from the start of a session or from one to another. Which of the two is part of
// the type: they become each other by Substeps alone.
template<class Unit>
class FrameCount
{
public:
    using Number = std::int32_t;

    static const FrameCount None; // Before all others.

    constexpr FrameCount() = default;
    constexpr explicit FrameCount(int count) : m_count(count) {}
    constexpr explicit operator int() const { return m_count; }
    constexpr bool IsNone() const { return m_count < 0; }

    constexpr FrameCount& operator+=(FrameCount other)
    {
        m_count += other.m_count;
        return *this;
    }
    constexpr FrameCount& operator-=(FrameCount other)
    {
        m_count -= other.m_count;
        return *this;
    }
    constexpr FrameCount& operator++() { return *this += FrameCount(1); }
    friend constexpr FrameCount operator+(FrameCount a, FrameCount b) { return a += b; }
    friend constexpr FrameCount operator-(FrameCount a, FrameCount b) { return a -= b; }

    constexpr auto operator<=>(const FrameCount&) const = default;
    friend std::string ToText(FrameCount count) { return std::to_string(count.m_count); }

private:
    Number m_count = -1;
};

template<class Unit>
constexpr FrameCount<Unit> FrameCount<Unit>::None{-1};

using Frame = FrameCount<struct FrameUnit>;       // Takes in what players do.
using SubFrame = FrameCount<struct SubFrameUnit>; // One step of the simulation.

// How many sub-frames a frame has.
class Substeps
{
public:
    constexpr Substeps(int count) : m_count(std::uint8_t(count)) {}
    constexpr int Count() const { return m_count; }

    constexpr SubFrame ToSubFrames(Frame frames) const { return SubFrame(int(frames) * m_count); }
    constexpr Frame ToFrames(SubFrame subFrames) const { return Frame(int(subFrames) / m_count); } // Whole ones.
    constexpr bool BeginsFrame(SubFrame subFrame) const { return int(subFrame) % m_count == 0; }

    constexpr bool operator==(const Substeps&) const = default;

private:
    std::uint8_t m_count;
};

} // namespace Rollback
