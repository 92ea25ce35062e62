#include "packages/sharing/SocialSharing_Android.h"

#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"
#include "packages/core/cryptography/Cryptography.h"

namespace Sharing
{

using Engine::PluginPointer;
using Engine::Plugins;

namespace
{

constexpr const char* INTENT = "android.content.Intent";

PluginPointer MakeIntent(const char* type, const std::string& message, const std::string& appUrl)
{
    const PluginPointer intent = Plugins::Current().Create(INTENT, "android.intent.action.SEND");
    intent->Call("setType", type);
    intent->Call("putExtra", "android.intent.extra.TEXT", message + " " + appUrl);
    return intent;
}

void Offer(const PluginPointer& intent)
{
    Plugins& plugins = Plugins::Current();
    plugins.CurrentActivity()->Call(
        "startActivity", plugins.Class(INTENT).Call<PluginPointer>("createChooser", intent, "Share"));
}

// Where the phone may clear it away when it needs the room.
PluginPointer WriteToCache(const std::string& name, const std::string& content)
{
    Plugins& plugins = Plugins::Current();
    const auto folder = plugins.CurrentActivity()->Call<PluginPointer>("getCacheDir");
    const PluginPointer file = plugins.Create("java.io.File", folder, name);
    const PluginPointer stream =
        plugins.Create("java.io.BufferedOutputStream", plugins.Create("java.io.FileOutputStream", file));
    stream->Call("write", content);
    stream->Call("flush");
    stream->Call("close");
    return file;
}

} // namespace

void SocialSharing_Android::ShareMessage(const std::string& message, const std::string& appUrl)
{
    Offer(MakeIntent("text/plain", message, appUrl));
}

void SocialSharing_Android::ShareImage(
    const Engine::Image& image, const std::string& shareText, const std::string& appUrl,
    const std::string& localStorageName)
{
    constexpr int GrantReadPermission = 1;

    std::array<std::uint8_t, 16> id{};
    Core::Cryptography::FillRandom(id);
    const PluginPointer file = WriteToCache(
        localStorageName + "_ScreenShot_" + Core::Cryptography::ToHex(id) + ".png", Engine::WritePng(image));

    Plugins& plugins = Plugins::Current();
    const PluginPointer intent = MakeIntent("image/png", shareText, appUrl);
    intent->Call("addFlags", std::int64_t(GrantReadPermission));
    intent->Call(
        "putExtra", "android.intent.extra.STREAM",
        plugins.Class("androidx.core.content.FileProvider")
            .Call<PluginPointer>(
                "getUriForFile", plugins.CurrentActivity(),
                Engine::Device::Current().m_applicationIdentifier + ".socialsharing.provider", file));
    Offer(intent);
}

} // namespace Sharing
