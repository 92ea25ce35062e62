#pragma once

#include "engine/text/Format.h"

#include <string>
#include <vector>

namespace Game
{

// What has happened, for those who look for the cause of a fault.
class Diary
{
public:
    void SetTime(std::string time) { m_time = std::move(time); }
    template<class... Values>
    void Write(std::string_view format, const Values&... values)
    {
        m_lines.push_back(m_time + " " + Engine::Format(format, values...));
    }

    void BeginDay() { m_dayStart = m_lines.size(); }
    std::string Today() const
    {
        std::string text;
        for (std::size_t i = m_dayStart; i < m_lines.size(); ++i)
            text += "\n" + m_lines[i];
        return text;
    }
    const std::string& Time() const { return m_time; }

private:
    std::string m_time;
    std::vector<std::string> m_lines;
    std::size_t m_dayStart = 0;
};

} // namespace Game
