#pragma once

#include "engine/events/Event.h"

#include <string>

namespace Engine
{

// The links by which the phone opens the application, or brings it back to the front.
class DeepLinks
{
public:
    static DeepLinks& Current();

    // What the phone tells; also before the application's first frame.
    void Open(std::string url);

    // Empty while none came.
    const std::string& LastUrl() const { return m_lastUrl; }
    int TimesOpened() const { return m_timesOpened; } // The same link may come again.
    Event<const std::string&> Opened;

private:
    std::string m_lastUrl;
    int m_timesOpened = 0;
};

} // namespace Engine
