/*
 * Runs a Rooms::TcpServer on a thread and starts each player as a separate match_peer process that
 * connects to it over localhost. Commands go to a peer through its standard input or as signals.
 * Its printed frames and lead come back through a pipe, which is emptied whenever a test asks for
 * States, Lead or LastFrame. The tests disturb peers or the server, wait by polling until frame
 * numbers move on, then compare states or leads.
 */
#include "services/rooms/server/TcpServer.h"

#include <filesystem>
#include <optional>
#include <thread>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace
{

// Owns one child process and the parent's ends of its two pipes, so it can't be copied: a second
// destructor would close the same descriptors again.
class PeerProcess
{
public:
    PeerProcess(const std::string& address, int userId, int delay, int jitter)
    {
        // The peer's executable must lie in the same directory as the running test.
        const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("match_peer");
        std::string arguments[] = {
            program, address, std::to_string(userId), std::to_string(delay), std::to_string(jitter)};
        // posix_spawn wants a null-terminated array of mutable pointers; these point into
        // arguments, which must live until the call returns.
        std::vector<char*> pointers;
        for (std::string& argument : arguments)
            pointers.push_back(argument.data());
        pointers.push_back(nullptr);

        int input[2];
        int output[2];
        // With O_CLOEXEC, peers started later don't inherit these ends, while the dup2 copies stay
        // open in the child. The non-blocking read end lets States return when nothing more has
        // been printed.
        if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0 || fcntl(output[0], F_SETFL, O_NONBLOCK) != 0)
            throw std::runtime_error("No pipes");
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, input[0], STDIN_FILENO);
        posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
        posix_spawn_file_actions_addclosefrom_np(
            &actions, STDERR_FILENO + 1); // The server's port is free when it ends.
        if (posix_spawn(&m_process, program.c_str(), &actions, nullptr, pointers.data(), environ) != 0)
            throw std::runtime_error("Can't start " + program);
        posix_spawn_file_actions_destroy(&actions);
        close(input[0]);
        close(output[1]);
        m_input = input[1];
        m_output = output[0];
    }
    PeerProcess(const PeerProcess&) = delete;
    PeerProcess& operator=(const PeerProcess&) = delete;
    ~PeerProcess()
    {
        close(m_input);
        close(m_output);
        Kill();
    }

    void CutNetwork() { EXPECT_EQ(write(m_input, "\n", 1), 1); }

    void StandStill(std::chrono::milliseconds time) const
    {
        // The process freezes but its sockets stay open, and the clock runs on without it.
        kill(m_process, SIGSTOP);
        std::this_thread::sleep_for(time);
        kill(m_process, SIGCONT);
    }

    void Kill()
    {
        if (m_process > 0)
        {
            kill(m_process, SIGKILL);
            // Zeroing the id makes a second call harmless, such as the destructor's after a test
            // has killed the peer. What the peer had already printed can still be read.
            waitpid(std::exchange(m_process, 0), nullptr, 0);
        }
    }

    // The states of the frames that it is sure of by now.
    const std::map<int, std::string>& States()
    {
        char text[4096];
        for (ssize_t count; (count = read(m_output, text, sizeof(text))) > 0;)
            m_text.append(text, std::size_t(count));
        // Only whole lines are taken: from "12 345\n@-40\n13 9", frame 12 gets "12 345", the lead
        // becomes -40, and "13 9" waits for its newline.
        for (std::size_t end; (end = m_text.find('\n')) != std::string::npos; m_text.erase(0, end + 1))
            if (m_text.front() == '@')
                m_lead = std::stoll(m_text.substr(1));
            else
                m_states.emplace(std::stoi(m_text), m_text.substr(0, end));
        return m_states;
    }
    // Of the match before the server's time, in milliseconds.
    std::int64_t Lead()
    {
        // Takes in the newest @ line first; the lead is 0 until one has come.
        States();
        return m_lead;
    }
    int LastFrame() { return States().empty() ? 0 : States().rbegin()->first; }

private:
    pid_t m_process = 0;
    int m_input = -1;
    int m_output = -1;
    std::string m_text;
    std::map<int, std::string> m_states;
    std::int64_t m_lead = 0;
};

class ServerThread
{
public:
    explicit ServerThread(std::uint16_t port) : m_server(port), m_thread([this] { m_server.Run(); }) {}
    ~ServerThread()
    {
        // Run must return before join can, so Stop comes first.
        m_server.Stop();
        m_thread.join();
    }
    std::uint16_t Port() const { return m_server.Port(); }

private:
    // Declared before the thread, since members are built in this order and the thread uses the
    // server at once.
    Rooms::TcpServer m_server;
    std::thread m_thread;
};

// Sooner or later: the machine may have more to do.
template<class Condition>
bool Happens(const Condition& condition)
{
    const auto end = std::chrono::steady_clock::now() + 60s;
    while (!condition())
    {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(20ms);
    }
    return true;
}

bool AllReach(std::initializer_list<PeerProcess*> peers, int frame)
{
    const auto hasReached = [frame](PeerProcess* peer) { return peer->LastFrame() >= frame; };
    return Happens([&] { return std::ranges::all_of(peers, hasReached); });
}

} // namespace

TEST(MatchProcessesTest, FourProcessesPlayOneGameThroughALateJoinADropAndTheHostsDeath)
{
    const ServerThread server(0);
    const std::string address = "localhost:" + std::to_string(server.Port());
    {
        PeerProcess host(address, 1, 5, 10);
        PeerProcess second(address, 2, 30, 20);
        PeerProcess third(address, 3, 60, 40);
        EXPECT_TRUE(AllReach({&host, &second, &third}, 10));

        PeerProcess late(address, 4, 15, 60);
        EXPECT_TRUE(AllReach({&late}, 20));
        second.CutNetwork();
        EXPECT_TRUE(AllReach({&host, &second, &third, &late}, host.LastFrame() + 70));
        host.Kill();
        // The dead host's last frame no longer moves, so the others must get 50 frames past it
        // without the host.
        EXPECT_TRUE(AllReach({&second, &third, &late}, host.LastFrame() + 50));

        EXPECT_LT(second.States().size(), third.States().size()); // It was away.
        std::map<int, std::string> states;
        for (PeerProcess* peer : {&host, &second, &third, &late})
        {
            EXPECT_GT(peer->States().size(), 50);
            // The first peer with a frame sets its expected state and later peers must match it;
            // frames that only one peer has pass.
            for (const auto& [frame, state] : peer->States())
                EXPECT_EQ(states.try_emplace(frame, state).first->second, state);
        }
    }
}

TEST(MatchProcessesTest, GuestsCatchUpWithAHostWhoStoodStillAndAfterTheServersRestart)
{
    std::optional<ServerThread> server(std::in_place, 0);
    const std::uint16_t port = server->Port();
    const std::string address = "localhost:" + std::to_string(port);
    PeerProcess host(address, 1, 5, 5);
    ASSERT_TRUE(AllReach({&host}, 10));
    PeerProcess near(address, 2, 20, 10);
    PeerProcess far(address, 3, 80, 20);
    ASSERT_TRUE(AllReach({&near, &far}, 20));
    // Up to what the network takes.
    const auto areAbreast = [&] { return near.Lead() > host.Lead() - 20 - 10 && far.Lead() > host.Lead() - 80 - 20; };

    host.StandStill(1300ms);
    std::this_thread::sleep_for(4s); // Until the host has caught up.
    // With a host lead of 100 ms, near must be above 70 and far above 0.
    EXPECT_TRUE(Happens(areAbreast));

    server.reset();
    std::this_thread::sleep_for(500ms);
    // The same port again, because the peers keep the address they were started with.
    server.emplace(port);
    const int lastFrame = std::max(near.LastFrame(), far.LastFrame());
    ASSERT_TRUE(AllReach({&near, &far}, lastFrame + 60));
    host.StandStill(1300ms);
    std::this_thread::sleep_for(4s);
    EXPECT_TRUE(Happens(areAbreast));
}
