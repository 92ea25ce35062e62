#pragma once

#include <tuple>
#include <utility>

namespace Core
{

// Orders by the first comparer, ties by the second, and so on: CompositeSorter(ByTeam(), ByScore()). Each is a "less",
// as the standard algorithms take them.
template<class... Less>
class CompositeSorter
{
public:
    explicit CompositeSorter(Less... comparers) : m_comparers(std::move(comparers)...) {}

    template<class T>
    bool operator()(const T& x, const T& y) const
    {
        bool isLess = false;
        const auto decides = [&](const auto& less) { return (isLess = less(x, y)) || less(y, x); };
        std::apply([&](const auto&... less) { (void)(decides(less) || ...); }, m_comparers);
        return isLess;
    }

private:
    std::tuple<Less...> m_comparers;
};

} // namespace Core
