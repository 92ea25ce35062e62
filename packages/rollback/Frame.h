#pragma once

#include <compare>
#include <cstdint>
#include <limits>
#include <string>

namespace Rollback
{

// A number of frames or of sub-steps: a moment of a session, counted from its start, or the distance between two. The
// unit is part of the type, and only Substeps converts one into the other.
template<class Unit>
class FrameCount
{
public:
    using Number = std::int32_t;

    static const FrameCount None;  // Less than all others.
    static const FrameCount Never; // More than all others.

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
template<class Unit>
constexpr FrameCount<Unit> FrameCount<Unit>::Never{std::numeric_limits<Number>::max()};

using Frame = FrameCount<struct FrameUnit>;       // Has one input for each player.
using SubFrame = FrameCount<struct SubFrameUnit>; // A sub-step: one step of the simulation.

// How many sub-steps a frame has.
class Substeps
{
public:
    constexpr Substeps(int count) : m_count(std::uint8_t(count)) {}
    constexpr int Count() const { return m_count; }

    constexpr SubFrame ToSubFrames(Frame frames) const { return SubFrame(int(frames) * m_count); }
    constexpr Frame ToFrames(SubFrame subFrames) const { return Frame(int(subFrames) / m_count); } // Rounds down.
    constexpr bool BeginsFrame(SubFrame subFrame) const { return int(subFrame) % m_count == 0; }

    constexpr bool operator==(const Substeps&) const = default;

private:
    std::uint8_t m_count;
};

} // namespace Rollback
