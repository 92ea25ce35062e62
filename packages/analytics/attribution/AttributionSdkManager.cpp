#include "packages/analytics/attribution/AttributionSdkManager.h"

#include "engine/async/FrameLoop.h"
#include "packages/analytics/LogID.h"
#include "packages/core/logging/Log.h"
#include "packages/core/text/ForeignJson.h"

namespace Telemetry
{

using Core::Log;
using Engine::JsonDictionary;
using LogID::ATTRIBUTION_SDK;

namespace
{

std::string FindText(const JsonDictionary& data, std::initializer_list<std::string_view> keys, const char* otherwise)
{
    for (const std::string_view key : keys)
        if (const auto* text = data.Find<std::string>(key))
            return *text;
    return otherwise;
}

} // namespace

Engine::Task<> AttributionSdkManager::Init()
{
    constexpr float InitDelay = 2;
    constexpr double ConversionWait = 10;

    m_sdk.Start([this](std::string_view message, const std::string& text) { Receive(message, text); });
    co_await Engine::DelayRealtime(InitDelay);
    m_isReady = true;
    co_await Engine::Until([this] { return m_hasAnswered; }, ConversionWait);
}

void AttributionSdkManager::Receive(std::string_view message, const std::string& text)
{
    Log::Info(ATTRIBUTION_SDK, "CALLBACK {0} - {1}", message, text);
    if (message == "onConversionDataSuccess")
        ReadConversionData(text);
    else if (message == "onConversionDataFail")
        m_isReady = m_hasAnswered = true;
}

void AttributionSdkManager::ReadConversionData(const std::string& text)
{
    const Engine::JsonValue value = Core::ReadForeignJson(text);
    const auto* data = value.As<JsonDictionary>();
    if (!data)
        return;
    m_install = {
        .m_mediaSource = FindText(*data, {"media_source", "af_media_source"}, DEFAULT_UNKNOWN),
        .m_siteID = FindText(*data, {"siteid", "af_siteid"}, DEFAULT_UNKNOWN),
        .m_campaign = FindText(*data, {"campaign", "campaign_id", "af_campaign", "af_campaign_id"}, DEFAULT_UNKNOWN),
        .m_adsetID = FindText(*data, {"adset_id", "af_adset_id"}, DEFAULT_UNKNOWN),
        .m_adsetName = FindText(*data, {"adset", "af_adset"}, DEFAULT_UNKNOWN)};
    m_isReady = m_hasAnswered = true;
}

std::string AttributionSdkManager::AttributionSdkID() const
{
    const std::string id = m_sdk.AttributionId();
    return id.empty() ? DEFAULT_UNKNOWN : id;
}

void AttributionSdkManager::SendEvent(const std::string& name, const AttributionSdk::Values& values)
{
    if (!m_isReady)
        return Log::Warning(ATTRIBUTION_SDK, "AttributionSdkManager not yet initialised. Discarding {0}.", name);
    m_sdk.SendEvent(name, values);
    Log::Info(ATTRIBUTION_SDK, "Send {0}", name);
}

} // namespace Telemetry
