#include "services/sockets/SocketLimit.h"

#include <sys/resource.h>

namespace Sockets
{

std::size_t RaiseLimit()
{
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    return files.rlim_cur;
}

} // namespace Sockets
