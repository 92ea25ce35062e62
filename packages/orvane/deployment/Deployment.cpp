#include "packages/orvane/deployment/Deployment.h"

#include "engine/files/SafeFile.h"
#include "engine/json/JSON.h"
#include "packages/core/cryptography/Cryptography.h"
#include "packages/core/text/StringUtils.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace Orvane
{

using Core::Cryptography::FillRandom;
using Core::Cryptography::ToHex;
using Core::StringUtils::HexToByteArray;

Deployment Deployment::Create(std::string serverURL)
{
    Deployment deployment;
    deployment.m_serverURL = std::move(serverURL);

    std::array<std::uint8_t, 16> appKey;
    FillRandom(appKey);
    deployment.m_appKey = ToHex(appKey);
    deployment.m_appSecret.resize(20);
    FillRandom(deployment.m_appSecret);
    FillRandom(deployment.m_clientConstant);
    return deployment;
}

Deployment Deployment::Read(const std::filesystem::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    if (!stream)
        throw std::runtime_error("The deployment file " + file.string() + " can't be read");
    const std::string text(std::istreambuf_iterator<char>(stream), {});
    const Engine::JsonValue json = Engine::JSON::Deserialise(text);
    const auto* data = json.As<Engine::JsonDictionary>();
    const auto Find = [&](std::string_view key)
    {
        const auto* value = data ? data->Find<std::string>(key) : nullptr;
        if (!value || value->empty())
            throw std::runtime_error("The deployment file " + file.string() + " has no " + std::string(key));
        return *value;
    };

    Deployment deployment;
    deployment.m_serverURL = Find("server_url");
    deployment.m_appKey = Find("app_key");
    deployment.m_appSecret = HexToByteArray(Find("app_secret"));
    const std::vector<std::uint8_t> clientConstant = HexToByteArray(Find("client_constant"));
    if (clientConstant.size() != deployment.m_clientConstant.size())
        throw std::runtime_error("The client_constant in " + file.string() + " has another length than 16 bytes");
    std::ranges::copy(clientConstant, deployment.m_clientConstant.begin());
    return deployment;
}

void Deployment::Write(const std::filesystem::path& file) const
{
    const Engine::JsonDictionary data{
        {"server_url", m_serverURL},
        {"app_key", m_appKey},
        {"app_secret", ToHex(m_appSecret)},
        {"client_constant", ToHex(m_clientConstant)}};
    const std::string text = Engine::JSON::Serialise(data, {.m_applyFormatting = true}) + '\n';
    Engine::WriteFileSafely(file, std::as_bytes(std::span(text)), Engine::Backup::Yes);
}

std::string SigningKey(const std::vector<std::uint8_t>& appSecret, const Deployment::ClientConstant& clientConstant)
{
    std::vector<std::uint8_t> mixed(appSecret.size());
    for (std::size_t i = 0; i < std::min(mixed.size(), clientConstant.size()); ++i)
        mixed[i] = appSecret[i] ^ clientConstant[i];
    return ToHex(mixed);
}

std::string Sign(std::string_view signingKey, std::string_view message)
{
    return ToHex(Core::Cryptography::HmacSha1(signingKey, message));
}

} // namespace Orvane
