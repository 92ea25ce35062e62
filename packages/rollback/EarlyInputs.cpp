#include "packages/rollback/EarlyInputs.h"

#include <algorithm>
#include <iterator>

namespace Rollback
{

void EarlyInputs::Keep(EarlyInput input)
{
    if (std::size_t(std::ranges::count(m_inputs, input.m_playerId, &EarlyInput::m_playerId)) >= m_maxInputsPerPlayer)
        m_inputs.erase(std::ranges::find(m_inputs, input.m_playerId, &EarlyInput::m_playerId));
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
