/*
 * Keeps the targets that are on screen and finds them by tag. Single targets and array elements
 * live in separate maps, and an element is found by its place in the list of its tag. A
 * TutorialTarget registers when it is enabled and unregisters when disabled. The registry holds
 * plain pointers and owns nothing, so a target has to unregister before it is destroyed. Whoever
 * keeps a target can listen for its removal.
 */
#include "packages/tutorial/view/TutorialTargets.h"

#include "engine/context/Context.h"
#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/tutorial/LogID.h"

#include <map>
#include <stdexcept>

namespace Tutorial
{

namespace
{

const Engine::RegisteredType<TutorialTarget> s_type;

struct Registry
{
    // The std::less<> allows a search by string_view without building a string.
    std::map<std::string, ITarget*, std::less<>> m_activeTargets;
    std::map<std::string, std::vector<ITarget*>, std::less<>> m_activeArrayTargets;
    Engine::Event<ITarget&> m_targetRemoved;
};
const Engine::ApplicationState<Registry> s_registry;

void RemoveElement(ITarget& target)
{
    const auto list = s_registry->m_activeArrayTargets.find(target.TargetTag());
    if (list == s_registry->m_activeArrayTargets.end())
        return;
    // Back to the value of a target that is in no list.
    target.SetTargetIndex(-1);
    std::erase(list->second, &target);
    // Closes the gap: when the second of three elements goes, the third moves from index 2 to 1.
    // An index is thus a place in the list and may change while its target stays.
    for (int index = 0; ITarget * element : list->second)
        element->SetTargetIndex(index++);
    if (list->second.empty())
        s_registry->m_activeArrayTargets.erase(list);
}

} // namespace

void TutorialTargets::RegisterTarget(ITarget& target)
{
    if (target.IsArrayElement())
    {
        std::vector<ITarget*>& elements = s_registry->m_activeArrayTargets[target.TargetTag()];
        // The size before the push is the place that the new element gets.
        target.SetTargetIndex(int(elements.size()));
        elements.push_back(&target);
        return;
    }
    // A new tag gets a null entry here, which counts as free. The reference lets the line at the
    // end fill that same entry.
    ITarget*& registered = s_registry->m_activeTargets[target.TargetTag()];
    if (registered && !target.OverwriteExisting())
        throw std::invalid_argument("There is a tutorial target '" + target.TargetTag() + "' already");
    registered = &target;
}

void TutorialTargets::UnregisterTarget(ITarget& target)
{
    // Raised before the removal, so handlers can still find the target and read its index. It is
    // raised even for a target whose tag another has taken over.
    s_registry->m_targetRemoved.Raise(target);
    if (target.IsArrayElement())
        return RemoveElement(target);
    const auto registered = s_registry->m_activeTargets.find(target.TargetTag());
    // Compares the pointer too: a target that was overwritten must not remove the one that took
    // its tag.
    if (registered != s_registry->m_activeTargets.end() && registered->second == &target)
        s_registry->m_activeTargets.erase(registered);
}

ITarget* TutorialTargets::GetTarget(std::string_view targetId, int targetIndex, bool isNullOk)
{
    if (targetIndex < 0)
    {
        const auto target = s_registry->m_activeTargets.find(targetId);
        if (target != s_registry->m_activeTargets.end())
            return target->second;
    }
    else
    {
        // The two maps don't stand in for each other: an element isn't found with -1, nor a single
        // target with 0. An index past the end counts as not found.
        const auto elements = s_registry->m_activeArrayTargets.find(targetId);
        if (elements != s_registry->m_activeArrayTargets.end() && std::size_t(targetIndex) < elements->second.size())
            return elements->second[std::size_t(targetIndex)];
    }
    if (!isNullOk)
        Core::Log::Error(
            LogID::TUTORIAL, "Unable to find tutorial target with id {0} and index {1}", targetId, targetIndex);
    return nullptr;
}

Engine::Event<ITarget&>& TutorialTargets::TargetRemovedEvent()
{
    return s_registry->m_targetRemoved;
}

const Engine::Canvas* TutorialTarget::RootCanvas() const
{
    // Looks up from the nearest canvas to its root; without a canvas the answer is null.
    const Engine::Canvas* canvas = Engine::Canvas::Of(GetTransform());
    return canvas ? &canvas->RootCanvas() : nullptr;
}

void TutorialTarget::Describe(Engine::TypeBuilder<TutorialTarget>& type)
{
    type.Base<Engine::UIBehaviour>();
    // m_targetIndex is left out, as the registry works it out anew.
    type.Fields<
        &TutorialTarget::m_targetTag, &TutorialTarget::m_isArrayElement, &TutorialTarget::m_overwriteExisting>();
}

} // namespace Tutorial
