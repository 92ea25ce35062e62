#include "packages/rollback/replay/IReplayStream.h"

#include <stdexcept>

namespace Rollback
{

void IReplayStreamReader::ReadAll(std::span<std::uint8_t> bytes)
{
    if (ReadBytes(bytes) < bytes.size())
        throw std::overflow_error("Reading past the end of the replay");
}

} // namespace Rollback
