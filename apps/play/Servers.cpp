#include "apps/play/Servers.h"

#include "packages/core/cryptography/Cryptography.h"
#include "services/rooms/transport/TcpLink.h"

#include <random>

Servers::Servers(const PlayOptions& options, const Time& time)
    : m_options(options),
      m_rooms(*time.Source()),
      m_backEnd(OpenBackEnd(time)),
      m_dataLock(LockData())
{
}

// Players who meet on a server need one in common, and are strangers otherwise.
std::optional<Orvane::Deployment> Servers::OpenBackEnd(const Time& time)
{
    if (!m_options.m_backEnd.empty())
        return Orvane::Deployment::Read(m_options.m_backEnd);
    if (!m_options.m_servers.empty())
        return std::nullopt;
    std::filesystem::path folder =
        m_options.m_accountFolder.empty() ? m_options.m_dataFolder : m_options.m_accountFolder;
    if (!folder.empty())
    {
        folder /= "back-end";
        std::filesystem::create_directories(folder);
        if (!Engine::FolderLock::Try(folder)) // Another phone of the player is on, and runs it.
            return Orvane::Deployment::Read(folder / "deployment.json");
    }
    m_ownBackEnd.emplace(Backend::ServerSettings{.m_folder = folder}, time.BackEnd());
    return m_ownBackEnd->Deployment();
}

Rooms::Connector Servers::Connector()
{
    if (m_options.m_servers.empty())
        return [this](const std::string&) { return m_rooms.Open(); };
    return Rooms::OpenTcpLink;
}

// Strangers on a server may not have the same.
Game::PlayerId Servers::UserId() const
{
    constexpr std::int64_t First = 100;
    return Game::PlayerId(First + (m_options.m_servers.empty() ? 0 : std::random_device()() / 2));
}

// No back-end knows the players of another one, so each has folders of its own.
std::filesystem::path Servers::ForBackEnd(const std::filesystem::path& folder) const
{
    const std::string& key = m_backEnd->m_appKey;
    return folder / Core::Cryptography::ToHex({reinterpret_cast<const std::uint8_t*>(key.data()), key.size()});
}

std::filesystem::path Servers::DataFolder() const
{
    const std::filesystem::path folder = m_options.m_dataFolder;
    const bool isPhonesOwn = m_options.m_backEnd.empty() && m_options.m_accountFolder.empty();
    return folder.empty() || isPhonesOwn || !m_backEnd ? folder : ForBackEnd(folder);
}

// Two at once would save over each other's progress.
std::optional<Engine::FolderLock> Servers::LockData() const
{
    const std::filesystem::path folder = DataFolder();
    if (folder.empty())
        return std::nullopt;
    std::filesystem::create_directories(folder);
    std::optional<Engine::FolderLock> lock = Engine::FolderLock::Try(folder);
    if (!lock)
        throw std::runtime_error("this player is playing already; --data FOLDER is for another one");
    return lock;
}

std::filesystem::path Servers::PhoneFolder() const
{
    const std::filesystem::path folder = m_options.m_dataFolder;
    return folder.empty() ? folder : folder / "phone";
}

std::filesystem::path Servers::AccountFolder() const
{
    const std::filesystem::path folder = m_options.m_accountFolder;
    if (m_options.m_backEnd.empty())
        return folder;
    const std::filesystem::path own = folder.empty() ? PhoneFolder() : folder;
    return own.empty() ? own : ForBackEnd(own);
}
