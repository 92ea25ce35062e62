#include "services/phone/crashes/CrashNotes.h"

#include "engine/text/Format.h"

namespace Phones
{

CrashNotes::CrashNotes(std::filesystem::path file) : m_file(std::move(file))
{
    std::error_code error; // There is no crash to report, or no disk to write to.
    std::filesystem::create_directories(m_file.parent_path(), error);
    std::filesystem::rename(m_file, m_file.parent_path() / "crash.txt", error);
    m_stream.open(m_file);
}

CrashNotes::~CrashNotes()
{
    m_stream.close();
    std::error_code error;
    std::filesystem::remove(m_file, error);
}

void CrashNotes::Log(std::string_view line)
{
    CrashRecorder::Log(line);
    Write("", line);
}

void CrashNotes::Exception(const std::exception_ptr& error)
{
    CrashRecorder::Exception(error);
    Log("Exception: " + Exceptions().back());
}

void CrashNotes::SetKey(std::string_view key, std::string_view value)
{
    CrashRecorder::SetKey(key, value);
    Write(Engine::Format("{0}: ", key), value);
}

void CrashNotes::SetUserId(std::string_view id)
{
    CrashRecorder::SetUserId(id);
    Write("User: ", id);
}

void CrashNotes::Write(std::string_view kind, std::string_view text)
{
    if (++m_lineCount > 4 * MaximumLines)
        return WriteAnew();
    m_stream << kind << text << std::endl; // A crash doesn't wait for more.
}

// With the newest lines only, or long games would fill the disk.
void CrashNotes::WriteAnew()
{
    m_stream.close();
    m_stream.open(m_file);
    m_stream << "User: " << UserId() << '\n';
    for (const auto& [key, value] : Keys())
        m_stream << key << ": " << value << '\n';
    const std::vector<std::string> lines = Lines();
    for (const std::string& line : lines)
        m_stream << line << '\n';
    m_stream.flush();
    m_lineCount = lines.size();
}

} // namespace Phones
