#pragma once

#include "engine/events/Event.h"
#include "engine/objects/Component.h"

#include <optional>
#include <string>

namespace Game
{

// Decides whether the interface takes input, and whether a spinner shows, until the scope ends:
//
//     const EnableInputScope wait(false, "Changing name", true, 0);
//
// Several may be open, and end in any order; the newest one counts. Without any there is input and no spinner.
class EnableInputScope
{
public:
    static constexpr float DefaultDelayBeforeShowingSpinner = 0.5F; // Seconds.

    // The message is for the log.
    EnableInputScope(
        bool enableInput, std::string_view message, bool showLoadingSpinner = false,
        float delayBeforeShowingSpinner = DefaultDelayBeforeShowingSpinner);
    EnableInputScope(const EnableInputScope&) = delete;
    EnableInputScope& operator=(const EnableInputScope&) = delete;
    ~EnableInputScope();

    static bool EvaluateCurrentInputState();
    // Null when none is open.
    static const EnableInputScope* Newest();
    static Engine::Event<>& OnChanged();

    bool ShowsLoadingSpinner() const { return m_showLoadingSpinner; }
    float DelayBeforeShowingSpinner() const { return m_delayBeforeShowingSpinner; }

private:
    bool m_enabled;
    bool m_showLoadingSpinner;
    float m_delayBeforeShowingSpinner;
};

// Holds a scope as long as its object is active.
class EnableInputScopeToggle : public Engine::Component
{
public:
    std::string m_inputMessage;
    bool m_enableInput = false;

    void OnEnable() override { m_inputScope.emplace(m_enableInput, m_inputMessage); }
    void OnDisable() override { m_inputScope.reset(); }
    static void Describe(Engine::TypeBuilder<EnableInputScopeToggle>& type);

private:
    std::optional<EnableInputScope> m_inputScope;
};

} // namespace Game
