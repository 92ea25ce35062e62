#include "packages/ui/debug/ConsoleViewer.h"

#include "engine/objects/Values.h"
#include "packages/core/logging/Log.h"
#include "packages/ui/LogID.h"

namespace UI
{

namespace
{
const Engine::RegisteredType<ConsoleViewer> s_type;
} // namespace

void ConsoleViewer::Describe(Engine::TypeBuilder<ConsoleViewer>& type)
{
    type.Base<Engine::Component>();
    type.Fields<&ConsoleViewer::m_panel, &ConsoleViewer::m_text, &ConsoleViewer::m_maxLogs>();
    type.Method<&ConsoleViewer::ToggleConsole>("ToggleConsole");
}

void ConsoleViewer::OnWake()
{
    m_listener = Engine::Console::Current().AddListener([this](Engine::MessageType type, const std::string& text)
                                                        { Add(type, text); });
    Core::Log::Info(LogID::UI, "Console Viewer Initialized");
}

void ConsoleViewer::OnDestroy()
{
    Engine::Console::Current().RemoveListener(m_listener);
}

void ConsoleViewer::ToggleConsole()
{
    if (m_panel)
        m_panel->SetActive(!m_panel->ActiveSelf());
}

void ConsoleViewer::Add(Engine::MessageType type, const std::string& text)
{
    m_logs.push_back(Engine::Format("<color=#05F>[{0}]</color> {1}\n", type, text));
    while (int(m_logs.size()) > m_maxLogs)
        m_logs.pop_front();
    if (!m_text)
        return;
    std::string shown;
    for (const std::string& log : m_logs)
        shown.append(log) += '\n';
    m_text->SetText(std::move(shown));
}

} // namespace UI
