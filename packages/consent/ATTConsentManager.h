#pragma once

#include "engine/preferences/Preferences.h"
#include "engine/text/EnumNames.h"

namespace Privacy
{

// On some phones the system itself asks people whether an application may track them, and then its answer limits all
// others. Android never does.
class ATTConsentManager
{
public:
    static constexpr std::string_view StatusKey = "att.status"; // In the preferences.

    enum class AuthorisationStatus
    {
        NotDetermined,
        Restricted,
        Denied,
        Authorized
    };
    friend constexpr auto EnumNames(AuthorisationStatus)
    {
        return Engine::NamesBetween<AuthorisationStatus::NotDetermined, AuthorisationStatus::Authorized>();
    }

    bool m_requiresATT = false;

    AuthorisationStatus GetCurrentAuthorisationStatus() const
    {
        return AuthorisationStatus(Engine::Preferences::Current().GetInt(StatusKey));
    }
    bool IsAuthorised() const { return GetCurrentAuthorisationStatus() == AuthorisationStatus::Authorized; }
};

} // namespace Privacy
