#pragma once

#include "services/sockets/Allowance.h"
#include "services/sockets/Share.h"

namespace Rooms
{

using Sockets::Allowance;
using Sockets::Share;

} // namespace Rooms
