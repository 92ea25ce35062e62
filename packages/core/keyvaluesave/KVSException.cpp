/*
 * Builds the messages of the save exceptions. The chunk exceptions also carry the io_error code,
 * so a handler for std::system_error catches them along with other I/O failures.
 */
#include "packages/core/keyvaluesave/KVSException.h"

#include "engine/text/Format.h"

namespace Core
{

KVSTypeException::KVSTypeException(std::string_view expected, std::string_view found)
    : std::runtime_error(Engine::Format("KVS expected type {0} but found type {1}!", expected, found))
{
}

KVSChunkException::KVSChunkException(std::string message)
    : std::system_error(std::make_error_code(std::errc::io_error)),
      m_message(std::move(message))
{
}

KVSChunkCorruptedException::KVSChunkCorruptedException(
    std::string_view stream, std::uint32_t chunkId, std::exception_ptr inner)
    : KVSChunkException(Engine::Format("Chunk {0} corrupted in {1}!", chunkId, stream)),
      m_inner(std::move(inner))
{
}

KVSChunkNotFoundException::KVSChunkNotFoundException(std::string_view stream, std::uint32_t chunkId)
    : KVSChunkException(Engine::Format("Chunk {0} not found in {1}!", chunkId, stream))
{
}

} // namespace Core
