#include "tests/fuzz/JsonRoundTrip.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size)
{
    CheckJsonRoundTrip({reinterpret_cast<const char*>(data), size});
    return 0;
}
