#pragma once

#include "engine/diagnostics/CrashReporter.h"

#include <filesystem>
#include <fstream>

namespace Phones
{

// Keeps what an application notes on its way in a file, line by line, so that it is there however the application ends.
// Who ends in good order takes the file away; what else is found at the next start is the report on a crash, beside it
// as "crash.txt".
class CrashNotes : public Engine::CrashRecorder
{
public:
    explicit CrashNotes(std::filesystem::path file);
    ~CrashNotes() override;

    void Log(std::string_view line) override;
    void Exception(const std::exception_ptr& error) override;
    void SetKey(std::string_view key, std::string_view value) override;
    void SetUserId(std::string_view id) override;

private:
    void Write(std::string_view kind, std::string_view text);
    void WriteAnew();

    std::filesystem::path m_file;
    std::ofstream m_stream;
    std::size_t m_lineCount = 0;
};

} // namespace Phones
