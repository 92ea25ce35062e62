#include "services/sockets/Cores.h"

#include <sched.h>

namespace Sockets
{

std::size_t CountCores()
{
    cpu_set_t cores;
    CPU_ZERO(&cores);
    return sched_getaffinity(0, sizeof(cores), &cores) == 0 ? std::size_t(CPU_COUNT(&cores)) : 1;
}

} // namespace Sockets
