#pragma once

#include "game/online/OnlineServices.h"
#include "game/utils/AbsentService.h"

// For programs that run matches without a back-end and screens: the back-end counts as ready, and nothing is shown.
namespace Game
{

class NoBackEnd : public IBackEnd, private AbsentService
{
public:
    NoBackEnd() : AbsentService("Back-ends") {}
    bool IsReady() const override
    {
        SayOnce();
        return true;
    }
};

class NoConnectionScreens : public IConnectionScreens, private AbsentService
{
public:
    NoConnectionScreens() : AbsentService("Screens about the connection") {}
    Engine::Task<bool> ShowIssue(ConnectionIssue /*issue*/) override
    {
        SayOnce();
        co_return false;
    }
    InputBlock BlockInput(std::string_view /*reason*/, bool /*showLoadingSpinner*/) override { return {}; }
};

class NoErrorReports : public IErrorReports, private AbsentService
{
public:
    NoErrorReports() : AbsentService("Reports of errors") {}
    void Report(std::string_view /*errorType*/, std::string_view /*errorReason*/) override { SayOnce(); }
};

} // namespace Game
