#include "packages/rollback/EarlyInputs.h"

#include <algorithm>
#include <iterator>

namespace Rollback
{

void EarlyInputs::Keep(EarlyInput input)
{
    const auto last = std::find_if(
        m_inputs.rbegin(), m_inputs.rend(),
        [&](const EarlyInput& other)
        { return other.m_playerId == input.m_playerId && other.m_joinFrameNumber == input.m_joinFrameNumber; });
    if (last != m_inputs.rend() && last->m_frameNumber >= input.m_frameNumber)
        return;
    m_inputs.push_back(std::move(input));
}

std::vector<EarlyInput> EarlyInputs::Take(Frame joinFrameNumber)
{
    const auto taken = std::ranges::stable_partition(
        m_inputs, [joinFrameNumber](Frame join) { return join != joinFrameNumber; }, &EarlyInput::m_joinFrameNumber);
    std::vector<EarlyInput> inputs(std::make_move_iterator(taken.begin()), std::make_move_iterator(taken.end()));
    m_inputs.erase(taken.begin(), taken.end());
    return inputs;
}

void EarlyInputs::Forget(std::string_view playerId)
{
    std::erase_if(m_inputs, [playerId](const EarlyInput& input) { return input.m_playerId == playerId; });
}

} // namespace Rollback
