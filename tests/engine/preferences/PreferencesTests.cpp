/*
 * Runs two applications in turn on one folder, emptied first so that no earlier run can satisfy
 * the checks, and has the second read from disk what the first set, failed to save, saved late or
 * deleted.
 */
#include "engine/application/Application.h"
#include "engine/preferences/Preferences.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Preferences, OutliveTheApplication)
{
    const std::filesystem::path folder = testing::TempDir() + "riro_preferences";
    std::filesystem::remove_all(folder);
    Application({.m_persistentFolder = folder})
        .Do(
            [&]
            {
                Preferences& preferences = Preferences::Current();
                preferences.SetInt("count", 3);
                preferences.SetFloat("volume", 0.1F);
                preferences.SetString("name", "a\"\n\u00e9");
                // ED A0 80 encodes a lone surrogate, U+D800, which UTF-8 forbids.
                preferences.SetString("half a pair", "\xED\xA0\x80x");
                // A folder that isn't empty stands where the temporary file must go, so the next
                // write fails.
                std::filesystem::create_directories(folder / "preferences.json.tmp" / "full");
                preferences.SetString("late", "x"); // The disk can't take it yet.
                EXPECT_TRUE(preferences.HasWriteFailed());
                std::filesystem::remove_all(folder / "preferences.json.tmp");
                // The failed value stayed in memory, so with the way clear this writes it.
                preferences.Flush();
                EXPECT_FALSE(preferences.HasWriteFailed());
                preferences.SetString("gone", "x");
                preferences.DeleteKey("gone");
            });
    Application({.m_persistentFolder = folder})
        .Do(
            []
            {
                const Preferences& preferences = Preferences::Current();
                EXPECT_EQ(preferences.GetInt("count"), 3);
                EXPECT_EQ(preferences.GetFloat("volume"), 0.1F);
                EXPECT_EQ(preferences.GetString("name"), "a\"\n\u00e9");
                // The key holds text, so asking for a number gives the default.
                EXPECT_EQ(preferences.GetInt("name", 5), 5);
                EXPECT_EQ(preferences.GetString("late"), "x");
                EXPECT_FALSE(preferences.HasKey("gone"));
            });
}
