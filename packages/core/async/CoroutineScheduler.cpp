#include "packages/core/async/CoroutineScheduler.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Core
{

CoroutineHandle CoroutineScheduler::StartCoroutine(Engine::IteratorPointer fiber, std::function<void()> callback)
{
    if (!fiber)
        return nullptr;
    const auto node = std::make_shared<CoroutineNode>(std::move(fiber), std::move(callback));
    m_coroutines.push_back(node);
    UpdateCoroutine(*node);
    return node;
}

void CoroutineScheduler::StopCoroutine(const CoroutineHandle& coroutine)
{
    if (const CoroutineHandle awaited = std::exchange(coroutine->m_waitForCoroutine, nullptr))
        StopCoroutine(awaited);
    if (!coroutine->m_fiber)
        return;
    coroutine->m_interrupted = true;
    coroutine->m_fiber.reset();
}

void CoroutineScheduler::StopAllCoroutines()
{
    // What a routine holds may start others as it goes.
    for (std::size_t i = 0; i < m_coroutines.size(); ++i)
        StopCoroutine(CoroutineHandle(m_coroutines[i]));
}

bool CoroutineScheduler::HasCoroutines() const
{
    return std::ranges::any_of(m_coroutines, [](const CoroutineHandle& node) { return node->m_fiber != nullptr; });
}

void CoroutineScheduler::UpdateAllCoroutines(int frame, float time)
{
    m_frame = frame;
    m_time = time;
    for (std::size_t i = m_coroutines.size(); i-- > 0;)
    {
        const CoroutineHandle node = m_coroutines[i];
        if (node->m_fiber && IsDue(*node))
            UpdateCoroutine(*node);
    }
    std::erase_if(m_coroutines, [](const CoroutineHandle& node) { return !node->m_fiber; });
}

bool CoroutineScheduler::IsDue(const CoroutineNode& node) const
{
    if (node.m_waitForFrame)
        return *node.m_waitForFrame <= m_frame;
    if (node.m_waitForTime)
        return *node.m_waitForTime <= m_time;
    return node.m_waitForCoroutine && !node.m_waitForCoroutine->m_fiber;
}

void CoroutineScheduler::UpdateCoroutine(CoroutineNode& node)
{
    node.m_waitForFrame.reset();
    node.m_waitForTime.reset();
    node.m_waitForCoroutine.reset();

    const Engine::IteratorPointer fiber = node.m_fiber; // The routine may stop itself.
    if (fiber->MoveNext())
    {
        if (node.m_fiber)
            WaitFor(node, fiber->Current());
        return;
    }
    node.m_finished = true;
    node.m_fiber.reset();
    if (node.m_callback)
        node.m_callback();
}

void CoroutineScheduler::WaitFor(CoroutineNode& node, const std::any& yielded)
{
    if (!yielded.has_value())
        node.m_waitForFrame = m_frame + 1;
    else if (const auto* frames = std::any_cast<int>(&yielded))
        node.m_waitForFrame = m_frame + *frames;
    else if (const auto* seconds = std::any_cast<float>(&yielded))
        node.m_waitForTime = m_time + *seconds;
    else if (const auto* other = std::any_cast<CoroutineHandle>(&yielded))
        WaitForEnd(node, *other);
    else if (const auto* routine = std::any_cast<Engine::IteratorPointer>(&yielded))
        WaitForEnd(node, StartCoroutine(*routine));
    else
        throw std::invalid_argument(
            std::string("CoroutineScheduler: Unexpected coroutine yield type: ") + yielded.type().name());
}

// None, or one that is over, however it ended, is waited for until the next update.
void CoroutineScheduler::WaitForEnd(CoroutineNode& node, CoroutineHandle awaited) const
{
    if (awaited && awaited->m_fiber)
        node.m_waitForCoroutine = std::move(awaited);
    else
        node.m_waitForFrame = m_frame;
}

} // namespace Core
