#include "packages/notifications/NotificationPermissions.h"

#include "packages/core/keyvaluesave/DefaultSave.h"

namespace Notifications
{

namespace
{

constexpr int FirstLevelThatAsks = 33;
constexpr const char* PostNotifications = "android.permission.POST_NOTIFICATIONS";
constexpr std::string_view HAS_ASKED_KEY = "Notifications.HasAsked";
constexpr std::string_view HAS_PERMISSION_KEY = "Notifications.HasPermission";

} // namespace

bool NotificationPermissions::HasPermission() const
{
    return m_phone.ApiLevel() < FirstLevelThatAsks || m_phone.HasUserAuthorizedPermission(PostNotifications);
}

bool NotificationPermissions::HasAsked() const
{
    return HasPermission() || Core::DefaultSave::Instance().GetBool(HAS_ASKED_KEY, false);
}

Engine::Task<bool> NotificationPermissions::RequestNotificationPermissions()
{
    bool isGranted = HasPermission();
    if (!isGranted)
    {
        const Engine::Completion<PermissionState> answer;
        m_phone.RequestUserPermission(PostNotifications, [answer](PermissionState state) { answer.SetResult(state); });
        isGranted = co_await answer.GetTask() == PermissionState::Granted;
    }
    Core::KeyValueSave& save = Core::DefaultSave::Instance();
    save.SetBool(HAS_PERMISSION_KEY, isGranted);
    save.SetBool(HAS_ASKED_KEY, true);
    save.Save();
    co_return isGranted;
}

} // namespace Notifications
