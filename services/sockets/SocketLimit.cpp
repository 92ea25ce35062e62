#include "services/sockets/SocketLimit.h"

#include <sys/resource.h>

namespace Sockets
{

void RaiseLimit()
{
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0)
        return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

} // namespace Sockets
