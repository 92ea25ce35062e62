#pragma once

#include "engine/time/Allowance.h"
#include "services/sockets/Mutex.h"

#include <string_view>

namespace Backend
{

// Tells the operator what fails, on the standard error. With a full disk thousands of calls do each second, and that is
// a line now and then. Any thread may use it.
class FailureLog
{
public:
    void Tell(std::string_view what, std::string_view reason);
    // What happens seldom, and has to be read in any case.
    static void Announce(std::string_view news);

private:
    Sockets::Mutex m_mutex;
    Engine::Allowance m_lines __attribute__((guarded_by(m_mutex))){0.1, 10};
    int m_untold __attribute__((guarded_by(m_mutex))) = 0;
};

} // namespace Backend
