#pragma once

#include "packages/notifications/NotificationPermissions.h"
#include "services/phone/KeptRecord.h"

namespace Phones
{

// What the person lets applications do.
class Permissions : public Notifications::PhonePermissions
{
public:
    using State = Notifications::PermissionState;
    static constexpr const char* Notices = "android.permission.POST_NOTIFICATIONS";

    explicit Permissions(std::filesystem::path file) : m_answers(std::move(file)) {}

    int ApiLevel() const override { return 33; }
    bool HasUserAuthorizedPermission(std::string_view permission) const override;
    // Who has said no twice isn't asked again.
    void RequestUserPermission(std::string permission, std::function<void(State)> answer) override;
    // As a person does in the phone's settings. Invalid for one that was never asked for.
    void Set(std::string_view permission, State state);

private:
    static Engine::Task<> Ask(Permissions& permissions, std::string permission, std::function<void(State)> answer);
    State Read(std::string_view permission) const;

    KeptValues m_answers; // By permission.
};

} // namespace Phones
