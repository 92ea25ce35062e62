#pragma once

namespace Sockets
{

// Each socket is an open file, of which a shell grants a program few at first. Takes as many as it may have.
void RaiseLimit();

} // namespace Sockets
