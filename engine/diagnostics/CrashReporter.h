#pragma once

#include <exception>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine
{

// What a crash report would carry: the lines and keys that the game left on its way.
class CrashReporter
{
public:
    virtual ~CrashReporter() = default;

    virtual void Log(std::string_view line) = 0;
    virtual void Exception(const std::exception_ptr& error) = 0;
    virtual void SetKey(std::string_view key, std::string_view value) = 0;
    virtual void SetUserId(std::string_view id) = 0;

    // The current application's reporter; a CrashRecorder until another is set.
    static CrashReporter& Current();
    static void SetCurrent(std::unique_ptr<CrashReporter> reporter);
};

// Keeps what it is told in memory, the newest lines only.
class CrashRecorder : public CrashReporter
{
public:
    void Log(std::string_view line) override;
    void Exception(const std::exception_ptr& error) override;
    void SetKey(std::string_view key, std::string_view value) override;
    void SetUserId(std::string_view id) override { m_userId = id; }

    // Oldest first.
    std::vector<std::string> Lines() const;
    const std::vector<std::string>& Exceptions() const { return m_exceptions; }
    const std::vector<std::pair<std::string, std::string>>& Keys() const { return m_keys; }
    const std::string& UserId() const { return m_userId; }

    static constexpr std::size_t MaximumLines = 256;

private:
    std::vector<std::string> m_lines; // A ring once it is full; m_next is the oldest then.
    std::size_t m_next = 0;
    std::vector<std::string> m_exceptions;
    std::vector<std::pair<std::string, std::string>> m_keys;
    std::string m_userId;
};

} // namespace Engine
