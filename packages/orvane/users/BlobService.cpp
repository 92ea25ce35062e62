#include "packages/orvane/users/BlobService.h"

#include "packages/orvane/core/Helpers.h"

namespace Orvane
{

using Engine::JsonDictionary;
using Engine::Task;

// ---- The way in ----------------------------------------------------------------------------------------------------

Task<std::optional<AWSServicesService::CognitoAuthDetails>> AWSServicesService::LoginToCognito()
{
    if (!IsSignedIn())
        co_return std::nullopt;
    const Response response = co_await Post("/aws/login", Request::RequireAuth);
    const auto* credentials = response.Find<JsonDictionary>("aws_creds");
    const auto* identityId = credentials ? credentials->Find<std::string>("IdentityId") : nullptr;
    const auto* token = credentials ? credentials->Find<std::string>("Token") : nullptr;
    const auto* roleARN = response.Find<std::string>("aws_role_arn");
    if (!identityId || !token || !roleARN)
        co_return std::nullopt;
    co_return CognitoAuthDetails{*identityId, *token, *roleARN};
}

// ---- Blobs ---------------------------------------------------------------------------------------------------------

std::optional<BlobDescription> BlobDescription::CreateFromDataTree(const JsonDictionary& data)
{
    const auto* path = data.Find<std::string>("path");
    const auto id = data.Find<std::int32_t>("id");
    return path && id ? std::optional(BlobDescription{*path, *id}) : std::nullopt;
}

Task<std::optional<BlobDescription>>
BlobService::GetNewBlob(std::string type, AWSServicesService::CognitoAuthDetails awsAuth)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    const Response response = co_await Post(
        "/blob/get_new", Request::RequireAuth,
        {{"type", std::move(type)}, {"aws_identity", std::move(awsAuth.m_identityId)}});
    co_return response.Data() ? BlobDescription::CreateFromDataTree(*response.Data()) : std::nullopt;
}

Task<std::optional<std::vector<BlobDescription>>> BlobService::GetBlobs(std::string type)
{
    if (!IsSignedIn())
        co_return std::nullopt;
    JsonDictionary arguments;
    if (!type.empty())
        arguments["type"] = std::move(type);
    const Response response = co_await Post("/blob/get", Request::RequireAuth, std::move(arguments));
    const auto* blobs = response.Find<Engine::JsonList>("blobs");
    if (!blobs)
        co_return std::nullopt;

    std::vector<BlobDescription> descriptions;
    for (const JsonDictionary* data : Helpers::ObjectsIn(blobs))
        if (const auto description = BlobDescription::CreateFromDataTree(*data))
            descriptions.push_back(*description);
    co_return descriptions;
}

Task<bool> BlobService::DeleteBlobs(std::string type, std::optional<Ids> specificIds, std::optional<Ids> excludedIds)
{
    JsonDictionary arguments{{"type", std::move(type)}};
    if (specificIds)
        arguments["ids"] = *specificIds;
    if (excludedIds)
        arguments["excluded_ids"] = *excludedIds;
    return PostForSuccess("/blob/delete", Request::RequireAuth, std::move(arguments));
}

} // namespace Orvane
