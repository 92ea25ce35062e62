#pragma once

#include "services/phone/KeptRecord.h"

#include <string>
#include <vector>

namespace Phones
{

struct Notice
{
    int m_id = 0; // A later one with the same takes its place.
    std::string m_title;
    std::string m_text;
    std::string m_link{};    // Opens the application.
    std::int64_t m_time = 0; // When it is due, in milliseconds since 1970.

    void Visit(Engine::Archive& archive);
};

// What the phone is to tell the person, and when, whether the application runs by then or not.
class NoticeBoard
{
public:
    explicit NoticeBoard(std::filesystem::path file) : m_notices(std::move(file)) {}

    std::vector<Notice> Notices() const { return m_notices.Read().m_notices; }
    void Schedule(Notice notice);
    // All that isn't due yet.
    void Cancel();
    // What is due, the latest first. It isn't on the board any more.
    std::vector<Notice> TakeDue();

private:
    struct Board
    {
        std::vector<Notice> m_notices;
        void Visit(Engine::Archive& archive) { archive.Field("notices", m_notices); }
    };

    KeptRecord<Board> m_notices;
    std::optional<std::int64_t> m_nextTime = 0; // When to look again; none for never.
};

} // namespace Phones
