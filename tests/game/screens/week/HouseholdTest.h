#pragma once

#include "tests/game/screens/week/AuditedPhone.h"

#include <deque>

#include <gtest/gtest.h>

namespace Game
{

// People play on some phones, in turns and at once. Nothing around the game is to be relied on: services, the network,
// the back-end, disks, clocks and the game's own life. But each evening there is peace for a while, and then all is
// there that was won and paid, once.
class HouseholdTest : public testing::TestWithParam<int>
{
protected:
    // The phones are the first person's at first.
    HouseholdTest(const std::string& name, int people, int phones);
    ~HouseholdTest() override;
    static void TearDownTestSuite();

    // With what has happened that day, when anything is wrong.
    void Live(std::initializer_list<const char*> days);
    virtual void PlayDay() = 0;
    // In the evening.
    virtual void Rest() = 0;

    void PlaySession();
    virtual void HappenSomething();
    void Pass(std::chrono::nanoseconds time);
    // With nobody at the phones.
    void Sleep(std::chrono::nanoseconds time);
    // From then on people only close what is open, and answer questions.
    void MakePeace();
    void CheckBooks(AuditedPhone& phone);
    // Online nobody is anybody else.
    void CheckAccount(AuditedPhone& phone);

    const std::filesystem::path m_folder;
    World m_world;
    std::deque<AuditedPhone> m_phones;

private:
    void TroubleBackEnd();
    void SendGift(AuditedPhone& phone);
    void CheckOrders(AuditedPhone& phone);
    void CheckGifts() const;

    struct Gift
    {
        int m_coins; // No other has as many.
        PlayerId m_account;
    };

    bool m_hasCopy = false; // Of the back-end's data.
    std::vector<Gift> m_gifts;
    std::map<PlayerId, const Person*> m_accounts;
};

} // namespace Game
