#include "packages/consent/providers/OptOutString.h"

#include <gtest/gtest.h>

namespace Privacy
{

TEST(OptOutString, IsReadByItsFields)
{
    struct Case
    {
        const char* m_sections;
        const char* m_text;
        std::optional<bool> m_hasOptedOut;
    };
    for (const Case& row : {
             Case{"", "", false},
             Case{"7", "DBABL~BVQqAAAAAg", false},
             Case{"7", "DBABL~BVQVAAAAAg", true},
             Case{"-1", "DBABL~BVQVAAAAAg", true},
             Case{"7", "DBABL~BVQVAAAAQA.QA", true}, // The same choice, with other fields behind it.
             Case{"7", "DBABL~BVQaAAAAAg", true},    // Of sale alone,
             Case{"7", "DBABL~BVQmAAAAAg", true},    // of sharing alone,
             Case{"7", "DBABL~BVQpAAAAAg", true},    // and of adverts made for them alone.
             Case{"2", "DBABL~BVQqAAAAAg", std::nullopt},
             Case{"7", "DBABL~CVQqAAAAAg", std::nullopt},
             Case{"7", "DBABL~BVQ", std::nullopt},
             Case{"7", "DBABL", std::nullopt},
             Case{"7", "DBABL~BVQ*", std::nullopt},
         })
        EXPECT_EQ(ReadOptOut(row.m_sections, row.m_text), row.m_hasOptedOut) << row.m_text;
}

} // namespace Privacy
