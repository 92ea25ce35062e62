/*
 * Packs texts and unpacks them again, and checks that damaged data is refused.
 */
#include "packages/core/text/GZip.h"

#include <gtest/gtest.h>

using namespace Core;

TEST(GZipTest, PacksAnyText)
{
    // The length of 4 keeps the zero byte and the x after it.
    for (const std::string& text : {std::string(), std::string("é\0x", 4), std::string(100'000, 'a')})
        EXPECT_EQ(DeGZIPData(GZipData(text)), text);

    const std::string packed = GZipData("balancing");
    // Every cut must throw, from nothing at all to one byte short.
    for (std::size_t length = 0; length < packed.size(); ++length)
        EXPECT_THROW(DeGZIPData(packed.substr(0, length)), std::invalid_argument) << length;
}
