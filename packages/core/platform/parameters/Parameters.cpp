#include "packages/core/platform/parameters/Parameters.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"
#include "packages/core/application/SessionManager.h"
#include "packages/core/logging/EngineLog.h"
#include "packages/core/logging/Log.h"

namespace Core
{

namespace
{

const int s_parametersCategory = EngineLog::CreateCategory("Parameters");

ParametersPlatform Read()
{
    if (Engine::Device::Current().m_platform == Engine::Platform::Android)
        return ParametersPlaform_Android();
    return ParametersPlatform_Stub();
}

struct State
{
    const ParametersPlatform m_parameters = Read();
};

const Engine::ApplicationState<State> s_state;

} // namespace

const ParametersPlatform& Parameters::Platform()
{
    return s_state->m_parameters;
}

int Parameters::SessionCount()
{
    return SessionManager::Instance().SessionCount();
}

std::string Parameters::GetFormattedVersionString()
{
    return "v" + AppVersion() + " (" + (BuildNumber().empty() ? "local-build" : BuildNumber()) + ")";
}

void Parameters::LogAll()
{
    const bool hasId = UDID() != ParametersPlatform::UnknownParamString;
    Log::Info(
        s_parametersCategory,
        "Paramaters: AppName: {0}, AppShortName: {1}, AppVersion: {2}, AppVersionCode: {3}, BuildNumber: {4}, "
        "BuildTime: {5}, Carrier: {6}, DeviceName: {7}, DeviceShortName: {8}, DeviceType: {9}, IsTablet: {10}, "
        "Language: {11}, Locale: {12}, OS: {13}, OsVersion: {14}, UDID: {15}",
        AppName(), AppShortName(), AppVersion(), AppVersionCode(), BuildNumber(), BuildTime(), Carrier(), DeviceName(),
        DeviceShortName(), DeviceType(), IsTablet(), Language(), Locale(), OS(), OsVersion(),
        hasId ? "(hidden)" : UDID());
}

} // namespace Core
