/*
 * Sets up what a server needs before its first request: the folder's lock, the deployment, the
 * least version and the login key. With a folder, deployment and key are read from there, or made
 * and written. Without one they exist only in memory.
 */
#include "services/backend/server/SharedState.h"

#include "engine/files/SafeFile.h"
#include "engine/text/ParseInteger.h"
#include "engine/time/ClockSource.h"
#include "services/backend/server/Ids.h"

#include <fstream>
#include <ranges>

namespace Backend
{

namespace
{

// Without a folder there is nothing to share, hence no lock. Otherwise the folder must exist
// before it can be locked.
std::optional<Engine::FolderLock> KeepOthersOut(const std::filesystem::path& folder)
{
    if (folder.empty())
        return std::nullopt;
    std::filesystem::create_directories(folder);
    std::optional<Engine::FolderLock> lock = Engine::FolderLock::Try(folder);
    if (!lock)
        throw std::runtime_error(folder.string() + " is used by another server");
    return lock;
}

Orvane::Deployment OpenDeployment(const ServerSettings& settings)
{
    if (settings.m_folder.empty())
        return Orvane::Deployment::Create(settings.m_address);
    const std::filesystem::path file = settings.m_folder / "deployment.json";
    Orvane::Deployment deployment =
        std::filesystem::exists(file) ? Orvane::Deployment::Read(file) : Orvane::Deployment::Create(settings.m_address);
    // A deployment just created has this address too, so only the file's existence shows that it
    // is stored already.
    if (deployment.m_serverURL == settings.m_address && std::filesystem::exists(file))
        return deployment;                       // Nothing is written where the disk may be full.
    deployment.m_serverURL = settings.m_address; // It may have moved.
    deployment.Write(file);
    return deployment;
}

// A missing or empty file makes the read fail, and a new key is made. The flag tells the caller
// which of the two happened.
SharedState::LoginKey OpenLoginKey(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "login.key";
    std::string key;
    if (!folder.empty() && std::ifstream(file) >> key)
        return {std::move(key), false};
    key = MakeId();
    if (!folder.empty())
        Engine::WriteFileSafely(file, std::as_bytes(std::span(key)));
    return {std::move(key), true};
}

// Paths begin with a slash.
ServerSettings Trim(ServerSettings settings)
{
    // All slashes at the end go: "a//" becomes "a", and a lone "/" becomes empty.
    for (std::string* address : {&settings.m_address, &settings.m_redirect})
        while (address->ends_with('/'))
            address->pop_back();
    return settings;
}

// A client's version may be any text; the least version must not be, since a misread one lets every client in.
std::vector<int> ParseLeastVersion(const std::string& text)
{
    if (text.find_first_not_of("0123456789.") != std::string::npos)
        throw std::invalid_argument("'" + text + "' is no version, such as 1.2.0");
    return ParseVersion(text);
}

} // namespace

// "1.2.0" gives 1, 2, 0. A part that can't be read as a number counts as 0, so "1.x" gives 1, 0.
std::vector<int> ParseVersion(std::string_view text)
{
    std::vector<int> numbers;
    for (const auto part : std::views::split(text, '.'))
        numbers.push_back(Engine::ParseInteger<int>({part.begin(), part.end()}).value_or(0));
    return numbers;
}

// Members are initialised in the order of their declaration: the settings are trimmed before
// others use them, and the lock is held before files in the folder are read or written.
SharedState::SharedState(ServerSettings settings, const Engine::ClockSource& clock)
    : m_settings(Trim(std::move(settings))),
      m_clock(clock),
      m_lock(KeepOthersOut(m_settings.m_folder)),
      m_deployment(OpenDeployment(m_settings)),
      m_leastVersion(ParseLeastVersion(m_settings.m_leastVersion)),
      m_loginKey(OpenLoginKey(m_settings.m_folder))
{
}

std::filesystem::path SharedState::DatabaseFile() const
{
    // Database opens an empty path in memory.
    return m_settings.m_folder.empty() ? "" : m_settings.m_folder / "backend.sqlite";
}

Time SharedState::Now() const
{
    // Ticks since the Unix epoch become whole seconds; the fraction is dropped.
    return (m_clock.UtcNow().Ticks() - Engine::DateTime::UnixEpochTicks) / Engine::DateTime::TicksPerSecond;
}

} // namespace Backend
