/*
 * Plays a HostileMatch for each seed from 1 to 3 and expects Run to report nothing; otherwise
 * Describe tells more.
 */
#include "tools/hostile_peer/match/HostileMatch.h"

#include <gmock/gmock.h>

// The program hostile_peer plays many more.
TEST(HostilePeerTest, KeepsNobodyFromPlaying)
{
    for (std::uint32_t seed = 1; seed <= 3; ++seed)
    {
        SCOPED_TRACE(seed);
        HostileMatch match(seed);
        EXPECT_THAT(match.Run(), testing::IsEmpty()) << match.Describe();
    }
}
