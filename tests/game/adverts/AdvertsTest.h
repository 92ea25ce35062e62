#pragma once

#include "engine/device/Device.h"
#include "tests/game/live/LiveTest.h"

namespace Game
{

// The question of the game itself is answered as m_screens says.
class AdvertsTest : public LiveTest
{
protected:
    // Without a network there are placeholders.
    explicit AdvertsTest(bool hasNetwork = true) : LiveTest(Engine::SystemLanguage::English, hasNetwork)
    {
        Engine::Device& device = DoInGame([]() -> Engine::Device& { return Engine::Device::Current(); });
        device.m_platform = Engine::Platform::Android;
        m_isConnected = &device.m_isConnected;
        m_country = &device.m_country;
    }

    // As analytics get it.
    std::string AdvertisingId()
    {
        return DoInGame([this] { return Live().m_consent.GetConsent().m_advertisingId; });
    }
    const Phones::AdNetwork::Knowledge& Known() const { return m_phone.m_adverts.WhatIsKnown(); }

    RIROAdvertising& m_adverts = Live().m_advertising;
    bool* m_isConnected;
    std::string* m_country;
};

} // namespace Game
