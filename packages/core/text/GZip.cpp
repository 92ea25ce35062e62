/*
 * Packs text with zlib and wraps the result in Base64; unpacking undoes the two steps in reverse
 * order.
 */
#include "packages/core/text/GZip.h"

#include "packages/core/text/Base64.h"

#include <new>
#include <stdexcept>

#include <zlib.h>

namespace Core
{

namespace
{

// Adding 16 to the window bits makes zlib write and expect a gzip header and trailer instead of
// its own.
constexpr int GZIP = 16 + MAX_WBITS;

std::string Deflate(std::string_view text)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    // deflateBound gives the worst case, so that the single Z_FINISH call below can complete
    // without asking for more room.
    std::string packed(deflateBound(&stream, text.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = uInt(text.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Inflate(std::string packed)
{
    z_stream stream{};
    if (inflateInit2(&stream, GZIP) != Z_OK)
        throw std::bad_alloc();
    stream.next_in = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_in = uInt(packed.size());

    std::string text;
    int result = Z_OK;
    // Z_STREAM_END comes once the trailer's checksum has matched. Data that is cut off ends the
    // loop with Z_BUF_ERROR, when no more progress is possible.
    while (result == Z_OK)
    {
        char part[16 * 1024];
        stream.next_out = reinterpret_cast<Bytef*>(part);
        stream.avail_out = sizeof part;
        result = inflate(&stream, Z_NO_FLUSH);
        text.append(part, sizeof part - stream.avail_out);
    }
    // Comes before the check, so that zlib's state is freed for bad data too.
    inflateEnd(&stream);
    if (result != Z_STREAM_END)
        throw std::invalid_argument("The data is not in gzip format");
    return text;
}

} // namespace

std::string GZipData(std::string_view text)
{
    return ToBase64(Deflate(text));
}

std::string DeGZIPData(std::string_view base64)
{
    return Inflate(FromBase64(base64));
}

} // namespace Core
