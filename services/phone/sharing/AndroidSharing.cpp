/*
 * Provides the Java classes that an application uses for sharing, as plugins that work in memory.
 * A file is filled through streams, turned into an address by the provider, put into an intent as
 * an extra and handed to startActivity, which opens the phone's share sheet. On the way the rules
 * of Android are applied: an application needs the right provider name and has to grant reading,
 * or must be on an old phone.
 */
#include "engine/device/Device.h"
#include "engine/plugins/Plugins.h"
#include "services/phone/Phone.h"
#include "services/phone/sharing/ShareSheet.h"

#include <fstream>

// What Android lends applications to share with: files of theirs, and intents that carry them to others.
namespace Phones
{

using Engine::PluginException;
using Engine::PluginObject;
using Engine::PluginPointer;
using Engine::Plugins;
using Engine::PluginValue;
using Engine::RegisteredPlugin;

namespace
{

struct File : PluginObject
{
    // Kept in memory only; the folder and name given to "new" are ignored.
    std::string m_content;
};

// Writes into a file, directly or through another stream.
struct Stream : PluginObject
{
    explicit Stream(std::shared_ptr<File> file) : m_file(std::move(file))
    {
        // Bytes go straight into the file, so there is nothing left to do on flush or close, and
        // content is complete after each write.
        Method("write", [this](const std::string& bytes) { m_file->m_content += bytes; });
        Method("flush", [] {});
        Method("close", [] {});
    }

    const std::shared_ptr<File> m_file;
};

struct Intent : PluginObject
{
    Intent()
    {
        Method("setType", [](const std::string& /*type*/) {});
        // Flags add up over several calls and none is taken away.
        Method("addFlags", [this](std::int64_t flags) { m_flags |= flags; });
        Method("putExtra", [this](const std::string& name, const PluginValue& value) { m_extras[name] = value; });
    }

    std::int64_t m_flags = 0;
    std::map<std::string, PluginValue> m_extras;
};

template<class T>
std::shared_ptr<T> As(const PluginPointer& object)
{
    // A null object fails the cast as well, so it ends in the same exception.
    if (auto its = std::dynamic_pointer_cast<T>(object))
        return its;
    throw PluginException("An object of another class is expected");
}

struct Uri : PluginObject
{
    explicit Uri(std::string address) : m_address(std::move(address)) {}

    const std::string m_address;
};

// What old phones still take.
std::string ReadLink(const Uri& uri)
{
    constexpr std::string_view Scheme = "file://";
    // Up to version 25 a plain file link is accepted; from 26 on it is refused, as is any other
    // scheme.
    if (Phone::Current().m_androidVersion > 25 || !uri.m_address.starts_with(Scheme))
        throw PluginException("The other application may not read the file");
    std::ifstream file(uri.m_address.substr(Scheme.size()), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Nobody can read a file that wasn't lent to them.
std::string ReadStream(const Intent& intent)
{
    constexpr std::int64_t GrantReadPermission = 1;
    const auto stream = intent.m_extras.find("android.intent.extra.STREAM");
    // Sharing text alone is allowed and gives empty content.
    if (stream == intent.m_extras.end())
        return {};
    // The class of the extra tells the two ways apart: a parsed address is a Uri, while the
    // provider hands out the File itself. Only the second needs the flag for reading.
    if (const auto uri = std::dynamic_pointer_cast<Uri>(std::get<PluginPointer>(stream->second)))
        return ReadLink(*uri);
    if (!(intent.m_flags & GrantReadPermission))
        throw PluginException("The other application may not read the file");
    return As<File>(std::get<PluginPointer>(stream->second))->m_content;
}

void DefineIntent(PluginObject& intents)
{
    intents.Method("new", [](const std::string& /*action*/) -> PluginPointer { return std::make_shared<Intent>(); });
    // The chooser is the intent itself, so startActivity takes either.
    intents.Method("createChooser", [](PluginPointer intent, const std::string& /*title*/) { return intent; });
    // The method is added to the activity here, along with the class for intents, and so exists
    // once this function has run.
    Plugins::Current().CurrentActivity()->Method(
        "startActivity",
        [](const PluginPointer& chosen)
        {
            const auto intent = As<Intent>(chosen);
            // The content is read before Share is called, so a refused file means that nothing is
            // shared, not even the text.
            Share(std::get<std::string>(intent->m_extras["android.intent.extra.TEXT"]), ReadStream(*intent));
        });
}

const RegisteredPlugin s_intent("android.content.Intent", DefineIntent);
const RegisteredPlugin s_file(
    "java.io.File",
    [](PluginObject& files)
    {
        files.Method(
            "new",
            [](const PluginPointer& /*folder*/, const std::string& /*name*/) -> PluginPointer
            { return std::make_shared<File>(); });
    });
const RegisteredPlugin s_fileStream(
    "java.io.FileOutputStream",
    [](PluginObject& streams)
    {
        streams.Method(
            "new", [](const PluginPointer& file) -> PluginPointer { return std::make_shared<Stream>(As<File>(file)); });
    });
const RegisteredPlugin s_bufferedStream(
    "java.io.BufferedOutputStream",
    [](PluginObject& streams)
    {
        // Shares the file of the inner stream and holds nothing back, so writes through either
        // stream land in the order they are made.
        streams.Method(
            "new",
            [](const PluginPointer& stream) -> PluginPointer
            { return std::make_shared<Stream>(As<Stream>(stream)->m_file); });
    });
const RegisteredPlugin s_uri(
    "android.net.Uri",
    [](PluginObject& uris) {
        uris.Method("parse", [](std::string text) -> PluginPointer { return std::make_shared<Uri>(std::move(text)); });
    });
const RegisteredPlugin s_version(
    "android.os.Build$VERSION", [](PluginObject& version)
    { version.Method("SDK_INT", [] { return std::int64_t(Phone::Current().m_androidVersion); }); });
const RegisteredPlugin s_provider(
    "androidx.core.content.FileProvider",
    [](PluginObject& provider)
    {
        provider.Method(
            "getUriForFile",
            [](const PluginPointer& /*activity*/, const std::string& authority, PluginPointer file)
            {
                // The name has to be the application's own: for "com.example.app" it is
                // "com.example.app.socialsharing.provider".
                if (authority != Engine::Device::Current().m_applicationIdentifier + ".socialsharing.provider")
                    throw PluginException("The application has no provider " + authority);
                // The file stands for its own address, which is what ReadStream relies on.
                return file;
            });
    });

} // namespace

} // namespace Phones
