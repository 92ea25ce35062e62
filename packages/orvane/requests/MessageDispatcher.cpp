#include "packages/orvane/requests/MessageDispatcher.h"

namespace Orvane
{

void MessageDispatcher::AddMessageObjectHandler(std::string message, MessageObjectHandler handler)
{
    m_handlers.emplace(std::move(message), std::move(handler));
}

void MessageDispatcher::OnMessageReceived(const Engine::JsonDictionary& responseData) const
{
    for (const auto& [name, value] : responseData)
        if (const auto found = m_handlers.find(name); found != m_handlers.end() && !value.IsNull())
            found->second(value);
}

} // namespace Orvane
