#pragma once

#include <cstdint>

namespace Core
{

// A countdown to a moment, in whole seconds since 1970.
class ITimeModel
{
public:
    virtual ~ITimeModel() = default;

    virtual std::int64_t FinishTimestamp() const = 0;
    virtual std::int64_t RemainingSeconds() const = 0;
    virtual bool IsComplete() const = 0;
};

// Counts by the device's own clock.
class OfflineTimeModel : public ITimeModel
{
public:
    OfflineTimeModel(std::int64_t finishTime) : m_finishTime(finishTime) {}

    std::int64_t FinishTimestamp() const override { return m_finishTime; }
    std::int64_t RemainingSeconds() const override;
    bool IsComplete() const override { return RemainingSeconds() == 0; }

private:
    std::int64_t m_finishTime;
};

// Models are alike when they finish together.
inline bool operator==(const ITimeModel& a, const ITimeModel& b)
{
    return a.FinishTimestamp() == b.FinishTimestamp();
}
inline auto operator<=>(const ITimeModel& a, const ITimeModel& b)
{
    return a.FinishTimestamp() <=> b.FinishTimestamp();
}

} // namespace Core
