#include <cstdlib>
#include <filesystem>
#include <string>

#include <unistd.h>

namespace
{

// What a test program writes lies in a folder of its own, so that several may run on one machine at the same time.
struct OwnFolder
{
    OwnFolder()
    {
        if (!mkdtemp(m_path.data()))
            return;
        setenv("TMPDIR", m_path.c_str(), true);
        setenv("TEST_TMPDIR", m_path.c_str(), true);
    }
    ~OwnFolder()
    {
        std::error_code ignored;
        if (getpid() == m_owner) // A forked child leaves it to its parent.
            std::filesystem::remove_all(m_path, ignored);
    }

    std::string m_path = std::filesystem::temp_directory_path() / "riro-tests-XXXXXX";
    pid_t m_owner = getpid();
};

const OwnFolder s_folder;

} // namespace
