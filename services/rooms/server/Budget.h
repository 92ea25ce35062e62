#pragma once

#include "engine/time/Allowance.h"
#include "services/sockets/Share.h"

namespace Rooms
{

using Engine::Allowance;
using Sockets::Share;

} // namespace Rooms
