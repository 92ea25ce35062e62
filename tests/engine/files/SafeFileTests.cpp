/*
 * Checks that replacing a file leaves whole contents behind after success, after a failure and at
 * each moment the watched disk reports. The tests compare the folder's listing, names and contents
 * in one string, with what is allowed. They run their steps once plainly and once inside
 * WithoutFileExchange, so both ways must keep the same promises.
 */
#include "engine/files/SafeFile.h"
#include "tests/support/Disk.h"
#include "tests/support/FileExchange.h"

#include <cstdlib>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

using namespace Engine;

namespace
{

namespace fs = std::filesystem;

class SafeFileTest : public testing::Test
{
protected:
    SafeFileTest()
    {
        // mkdtemp writes the unique name over the X's, so it needs a string it may change. The
        // subfolder of m_file isn't made here: the first write has to create it.
        std::string pattern = fs::temp_directory_path() / "riro-files-XXXXXX";
        m_folder = mkdtemp(pattern.data());
        m_file = m_folder / "new folder" / "f";
    }
    ~SafeFileTest() override { fs::remove_all(m_folder); }

    void Write(std::string_view text, Backup backup) const
    {
        WriteFileSafely(m_file, std::as_bytes(std::span(text)), backup);
    }

    // Each file's name and content.
    std::string Files() const
    {
        // A folder is listed in no fixed order, so the set sorts the entries to make the result
        // comparable.
        std::set<std::string> files;
        for (const auto& entry : fs::directory_iterator(m_file.parent_path()))
        {
            std::ostringstream text;
            text << entry.path().filename().string() << '=' << std::ifstream(entry.path()).rdbuf() << ' ';
            files.insert(text.str());
        }
        std::string all;
        for (const std::string& file : files)
            all += file;
        return all;
    }

    fs::path m_folder;
    fs::path m_file;
};

} // namespace

TEST_F(SafeFileTest, ReplacesFilesAndKeepsBackups)
{
    const auto replace = [&]
    {
        Write("1", Backup::Yes);
        EXPECT_EQ(Files(), "f=1 ");
        Write("2", Backup::Yes);
        Write("3", Backup::Yes);
        EXPECT_EQ(Files(), "f.bak=2 f=3 ");
        // Without a backup the older f.bak stays as it is: still 2, not 3.
        Write("4", Backup::No);
        EXPECT_EQ(Files(), "f.bak=2 f=4 ");
        fs::remove_all(m_file.parent_path());
    };
    replace();
    Tests::WithoutFileExchange(replace);
}

TEST_F(SafeFileTest, AFailureLeavesWhatWasThere)
{
    Write("1", Backup::Yes);
    Write("2", Backup::Yes);
    const auto fail = [&]
    {
        // A folder in the place of the temporary file makes the write fail. The listing after it
        // shows that this folder is gone as well.
        fs::create_directory(m_file.parent_path() / "f.tmp");
        EXPECT_THROW(Write("3", Backup::Yes), std::system_error);
        EXPECT_EQ(Files(), "f.bak=1 f=2 ");
        // A watcher that returns false makes the write fail, until the end of this scope.
        const Tests::WatchedDisk full([](const fs::path&) { return false; });
        EXPECT_THROW(Write("3", Backup::Yes), std::system_error);
        EXPECT_EQ(Files(), "f.bak=1 f=2 ");
    };
    fail();
    Tests::WithoutFileExchange(fail);
    EXPECT_THROW(MoveFileSafely(m_folder / "absent", m_file), std::system_error);
    EXPECT_EQ(Files(), "f.bak=1 f=2 ");
}

TEST_F(SafeFileTest, AProgramMayEndAtAnyMoment)
{
    const auto replace = [&]
    {
        Write("former", Backup::Yes);
        Write("old", Backup::Yes);
        // At no moment may f or its backup be absent or partial. The temporary file may hold any
        // part of the text, and it sorts between the two because '.' comes before '='.
        const std::regex whole("f.bak=(former|old) (f.tmp=\\w* )?f=(old|newest) ");
        int moments = 0;
        const Tests::WatchedDisk disk(
            [&](const fs::path&)
            {
                EXPECT_TRUE(std::regex_match(Files(), whole)) << Files();
                ++moments;
                return true;
            });
        Write("newest", Backup::Yes);
        EXPECT_GE(moments, 3);
    };
    replace();
    Tests::WithoutFileExchange(replace);
}
