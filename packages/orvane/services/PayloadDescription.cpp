#include "packages/orvane/services/PayloadDescription.h"

#include "engine/async/Workers.h"
#include "engine/bundles/BundleCache.h"
#include "engine/http/Download.h"

namespace Orvane
{

using Engine::AssetBundle;
using Engine::AssetBundleError;
using Engine::JsonDictionary;
using Engine::Task;

std::optional<PayloadDescription> PayloadDescription::CreateFromDataTree(const JsonDictionary* data)
{
    if (!data)
        return std::nullopt;
    const auto* guid = data->Find<std::string>("guid");
    const auto* alias = data->Find<std::string>("alias");
    const auto* url = data->Find<std::string>("url");
    const auto* hash = data->Find<std::string>("hash");
    const auto id = data->Find<std::int32_t>("id");
    const auto version = data->Find<std::int32_t>("version");
    const auto crc = data->Find<std::int64_t>("crc");
    if (!guid || !alias || !url || !hash || !id || !version || !crc)
        return std::nullopt;
    return PayloadDescription{*guid, *alias, *url, *hash, *id, *version, std::uint32_t(*crc)};
}

JsonDictionary PayloadDescription::ToDataTree() const
{
    return {{"guid", m_guid},   {"id", m_id},   {"url", m_url},        {"hash", m_hash},
            {"alias", m_alias}, {"crc", m_crc}, {"version", m_version}};
}

Task<AssetBundle::Pointer> PayloadDescription::Download() const
{
    const auto cache = Engine::BundleCache::Current();
    const auto hash = Engine::Hash128::Parse(m_hash);
    const Engine::ExpectedBundle expected{.m_crc = m_crc};
    const std::string name = std::to_string(m_id);
    const std::string url = m_url;

    if (const AssetBundle::Pointer cached =
            co_await Engine::RunOnWorker([cache, name, hash, expected] { return cache.Open(name, hash, expected); }))
        co_return cached;

    if (url.empty())
        throw AssetBundleError("No URL found in payloadDescription");
    const auto file = cache.NewDownload();
    const std::string error = co_await Engine::Download(url, file->Path());
    if (!error.empty())
        throw AssetBundleError(error);

    co_return co_await Engine::RunOnWorker([cache, name, hash, path = file->Path(), expected]
                                           { return cache.Add(name, hash, path, expected); });
}

} // namespace Orvane
