#pragma once

#include <cstdint>
#include <exception>
#include <stdexcept>
#include <string>
#include <string_view>
#include <system_error>

namespace Core
{

// A value of one kind was asked for where another one is stored.
class KVSTypeException : public std::runtime_error
{
public:
    KVSTypeException(std::string_view expected, std::string_view found);
};

// Bytes that are no encoded save data, or data that can't be encoded.
class KVSSerializerException : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Failures of stored data are I/O errors, like those of the files themselves.
class KVSChunkException : public std::system_error
{
public:
    const char* what() const noexcept override { return m_message.c_str(); }

protected:
    explicit KVSChunkException(std::string message);

private:
    std::string m_message;
};

class KVSChunkCorruptedException : public KVSChunkException
{
public:
    KVSChunkCorruptedException(std::string_view stream, std::uint32_t chunkId, std::exception_ptr inner = nullptr);

    // Why the bytes could not be read. None when they are not those that were written.
    const std::exception_ptr& Inner() const { return m_inner; }

private:
    std::exception_ptr m_inner;
};

class KVSChunkNotFoundException : public KVSChunkException
{
public:
    KVSChunkNotFoundException(std::string_view stream, std::uint32_t chunkId);
};

} // namespace Core
