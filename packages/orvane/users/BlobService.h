#pragma once

#include "packages/orvane/users/AUserBasedService.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Orvane
{

// Lets the signed-in user into the storage of the cloud.
class AWSServicesService : public AUserBasedService
{
public:
    struct CognitoAuthDetails
    {
        std::string m_identityId;
        std::string m_token; // Never shown or logged.
        std::string m_roleARN;
    };

    // None when it failed, or nobody is signed in.
    Engine::Task<std::optional<CognitoAuthDetails>> LoginToCognito();
};

// Where a piece of data of the user's lies in that storage. How it gets there is the caller's business.
struct BlobDescription
{
    static std::optional<BlobDescription> CreateFromDataTree(const Engine::JsonDictionary& data);

    std::string m_path;
    std::int32_t m_id = 0;
};

class BlobService : public AUserBasedService
{
public:
    using Ids = std::vector<std::int32_t>;

    // None when it failed, or nobody is signed in.
    Engine::Task<std::optional<BlobDescription>>
    GetNewBlob(std::string type, AWSServicesService::CognitoAuthDetails awsAuth);
    // An empty type stands for all.
    Engine::Task<std::optional<std::vector<BlobDescription>>> GetBlobs(std::string type);

    // Those of a type, or only some, or all but some. Ends with whether they are gone.
    Engine::Task<bool>
    DeleteBlobs(std::string type, std::optional<Ids> specificIds = {}, std::optional<Ids> excludedIds = {});
};

} // namespace Orvane
