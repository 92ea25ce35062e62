#pragma once

#include "tests/game/screens/day/Companion.h"

#include <gtest/gtest.h>

namespace Game
{

// People with phones who may play with each other. Somebody looks after them: whoever is back from somewhere has to be
// where they can go on, and in a match all have to see the same. A fault is an exception.
class Company : public testing::Test
{
protected:
    using People = std::vector<Companion*>;

    Company(const std::string& name, int seed, int people);
    ~Company() override;

    void Pass(std::chrono::nanoseconds time);
    template<class Condition>
    bool WaitFor(std::chrono::nanoseconds patience, const Condition& isTrue)
    {
        for (const auto end = m_world.m_clock.Monotonic() + patience; m_world.m_clock.Monotonic() < end; Step())
            if (isTrue())
                return true;
        return isTrue();
    }

    People All() const;
    // A match from the menu to the menu. Some are strangers to everybody, and look for one; the first of the friends
    // opens a room for the others.
    void Play(const People& strangers, const People& friends);
    // Whoever is still somewhere else leaves, and nothing happens to them any more.
    void GoHome();

    // While they play, as often as their phones show a picture.
    virtual void HappenSomething() {}
    // Without a time, until all go home.
    void SendAway(Companion& who, Absence absence, std::optional<std::chrono::nanoseconds> time);
    // For everybody who isn't away already.
    void EndServer(std::chrono::nanoseconds time);

    // Tells of a fault, with all that led to it since the last match.
    template<class Story>
    void Live(const std::string& title, const Story& story)
    {
        try
        {
            story();
        }
        catch (const std::exception& fault)
        {
            FAIL() << fault.what() << '\n' << title << ':' << m_world.m_diary.Today();
        }
    }

    const std::filesystem::path m_folder;
    Surroundings m_world;
    std::vector<std::unique_ptr<Companion>> m_people;
    int m_adverts = 0;                   // That they have seen.
    bool m_areAdvertsInteresting = true; // Strangers play on without those who look at what is advertised.

private:
    void Step();
    void ShowAdverts();
    void Watch();
    void Meet(const People& people, std::chrono::nanoseconds patience);
    void Gather(const People& friends);
    bool AreHome() const;
    [[noreturn]] void Fail(const std::string& fault) const;

    void CheckReturn(Companion& who) const;
    std::string FindLoss(Companion& who) const;
    bool IsCalm(const Companion& who) const;
    void CheckMatch(Companion& one, Companion& other);
    void CheckOutcomes(const Companion& one, const Companion& other) const;

    bool m_isPlaying = false;
    std::chrono::nanoseconds m_nextLook{};
    std::map<std::pair<Companion*, Companion*>, int> m_disagreements; // Looks on end.
    std::map<const Companion*, std::chrono::nanoseconds> m_returns;   // When they are due.
    std::chrono::nanoseconds m_serverReturn{};
};

} // namespace Game
