#include "packages/sharing/SocialSharing_Android.h"

#include "engine/device/Device.h"
#include "engine/files/SafeFile.h"
#include "engine/graphics/Jpeg.h"
#include "engine/plugins/Plugins.h"
#include "packages/core/cryptography/Cryptography.h"

namespace Sharing
{

using Engine::PluginPointer;
using Engine::Plugins;

namespace
{

constexpr const char* INTENT = "android.content.Intent";
constexpr const char* STREAM = "android.intent.extra.STREAM";
constexpr int FirstWithProvider = 26; // The version of Android, as it counts itself.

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

void Lend(const PluginPointer& file, const PluginPointer& intent)
{
    constexpr int GrantReadPermission = 1;

    Plugins& plugins = Plugins::Current();
    intent->Call("addFlags", std::int64_t(GrantReadPermission));
    intent->Call(
        "putExtra", STREAM,
        plugins.Class("androidx.core.content.FileProvider")
            .Call<PluginPointer>(
                "getUriForFile", plugins.CurrentActivity(),
                Engine::Device::Current().m_applicationIdentifier + ".socialsharing.provider", file));
}

// In place of what was shared before.
std::filesystem::path WriteToFolder(const std::string& name, const std::string& content)
{
    const std::filesystem::path& kept = Engine::Device::Current().m_persistentFolder;
    const std::filesystem::path folder = (kept.empty() ? std::filesystem::temp_directory_path() : kept) / "Shared";
    std::filesystem::remove_all(folder);
    Engine::WriteFileSafely(folder / name, std::as_bytes(std::span(content)));
    return folder / name;
}

void Link(const std::filesystem::path& file, const PluginPointer& intent)
{
    intent->Call(
        "putExtra", STREAM,
        Plugins::Current().Class("android.net.Uri").Call<PluginPointer>("parse", "file://" + file.string()));
}

} // namespace

void SocialSharing_Android::ShareMessage(const std::string& message, const std::string& appUrl)
{
    Offer(MakeIntent("text/plain", message, appUrl));
}

void SocialSharing_Android::ShareImage(
    const Engine::Image& image, const std::string& shareText, const std::string& appUrl,
    const std::string& localStorageName, SocialSharingFileTypes fileType)
{
    const bool isJpg = fileType == SocialSharingFileTypes::JPG;
    std::array<std::uint8_t, 16> id{};
    Core::Cryptography::FillRandom(id);
    const std::string name =
        localStorageName + "_ScreenShot_" + Core::Cryptography::ToHex(id) + (isJpg ? ".jpg" : ".png");
    const std::string content = isJpg ? Engine::WriteJpeg(image) : Engine::WritePng(image);

    const PluginPointer intent = MakeIntent(isJpg ? "image/jpg" : "image/png", shareText, appUrl);
    if (Plugins::Current().Class("android.os.Build$VERSION").Call<int>("SDK_INT") >= FirstWithProvider)
        Lend(WriteToCache(name, content), intent);
    else
        Link(WriteToFolder(name, content), intent);
    Offer(intent);
}

} // namespace Sharing
