#pragma once

#include "engine/diagnostics/Console.h"
#include "engine/ui/graphics/UIText.h"

#include <deque>

namespace UI
{

// Shows the last lines of the log on the screen.
class ConsoleViewer : public Engine::Component
{
public:
    Engine::Ref<Engine::GameObject> m_panel; // What the toggle shows and hides.
    Engine::Ref<Engine::UIText> m_text;
    int m_maxLogs = 30;

    void ToggleConsole();

    void OnWake() override;
    void OnDestroy() override;
    static void Describe(Engine::TypeBuilder<ConsoleViewer>& type);

private:
    void Add(Engine::MessageType type, const std::string& text);

    std::deque<std::string> m_logs;
    Engine::HandlerId m_listener;
};

} // namespace UI
